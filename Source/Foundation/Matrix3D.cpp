/*
 * Builds, combines, inverts and takes apart 4x4 matrices that act on column vectors. Element (row,
 * column) is m[row + 4 * column], so the axes stand in m[0..2], m[4..6] and m[8..10] and the
 * position in m[12..14]. Most setters start from the identity and write just the elements that
 * differ, which also discards an earlier position; SetPosition, Rotate and RemoveScale change a
 * matrix in place. Invert has a shorter way for matrices whose bottom row is 0, 0, 0, 1, and
 * PreMultiplyByInverse builds on it.
 */
#include "Foundation/Matrix3D.h"
#include <algorithm>

namespace PLOQ {
// Below this determinant a matrix counts as flat.
static constexpr float Singular = 1.1920929e-7f;

const Matrix3D& Matrix3D::Identity() {
    // Made at the first call, so that constructors of other static objects can use it too.
    static const Matrix3D identity;
    return identity;
}

// The result must not be one of the factors, since it is written while they are still being read.
// A vector meets b first, then a.
void Matrix3D::Multiply(Matrix3D& out, const Matrix3D& a, const Matrix3D& b) {
    for (int column = 0; column < 16; column += 4)
        for (int row = 0; row < 4; ++row)
            out.m[row + column] = a.m[row] * b.m[column] + a.m[row + 4] * b.m[column + 1] +
                                  a.m[row + 8] * b.m[column + 2] + a.m[row + 12] * b.m[column + 3];
}

void Matrix3D::SetScale(float x, float y, float z) {
    SetIdentity();
    m[0] = x;
    m[5] = y;
    m[10] = z;
}

void Matrix3D::SetTranslation(const Vector3& v) {
    SetIdentity();
    SetPosition(v);
}

void Matrix3D::SetRotationAboutX(float angle) {
    SetIdentity();
    SinCos(angle, m[6], m[5]);
    m[9] = -m[6];
    m[10] = m[5];
}

void Matrix3D::SetRotationAboutY(float angle) {
    SetIdentity();
    SinCos(angle, m[8], m[0]);
    m[2] = -m[8];
    m[10] = m[0];
}

// The product Ry x Rx x Rz: a vector is turned about z first, then about x, then about y.
void Matrix3D::SetEulerRotation(float aboutX, float aboutY, float aboutZ) {
    float sa, ca, sb, cb, sc, cc;
    SinCos(aboutX, sa, ca);
    SinCos(aboutY, sb, cb);
    SinCos(aboutZ, sc, cc);
    SetIdentity();
    m[0] = cb * cc + sb * sa * sc;
    m[1] = ca * sc;
    m[2] = sa * cb * sc - sb * cc;
    m[4] = sb * sa * cc - cb * sc;
    m[5] = ca * cc;
    m[6] = sa * cb * cc + sb * sc;
    m[8] = sb * ca;
    m[9] = -sa;
    m[10] = cb * ca;
}

// Undoes SetEulerRotation. The second argument for aboutX is the length of (m[8], m[10]), which is
// not negative, so aboutX stays within a quarter turn either way; larger ones come back as three
// other angles for the same rotation. At a quarter turn itself, the y and z angles can no longer
// be told apart.
void Matrix3D::GetEulerRotation(float& aboutX, float& aboutY, float& aboutZ) const {
    aboutY = Atan2(m[8], m[10]);
    aboutZ = Atan2(m[1], m[5]);
    aboutX = Atan2(-m[9], Sin(aboutY) * m[8] + Cos(aboutY) * m[10]);
}

void Matrix3D::SetRotation(const Vector3& axis, float angle) {
    Vector3 n = axis;
    n.Normalize();
    float s, c;
    SinCos(angle, s, c);
    const float t = 1 - c;
    SetIdentity();
    m[0] = c + t * (n.x * n.x);
    m[1] = t * n.x * n.y + s * n.z;
    m[2] = t * n.x * n.z - s * n.y;
    m[4] = t * n.x * n.y - s * n.z;
    m[5] = c + t * (n.y * n.y);
    m[6] = t * n.y * n.z + s * n.x;
    m[8] = t * n.x * n.z + s * n.y;
    m[9] = t * n.y * n.z - s * n.x;
    m[10] = c + t * (n.z * n.z);
}

void Matrix3D::SetRotationAbout(const Vector3& axis, const Vector3& translation, const Vector3& pivot, float angle) {
    SetRotation(axis, angle);
    // A point p goes to R(p - pivot) + pivot + translation. The rotation must be set before this,
    // both because it is applied to the pivot here and because setting it resets the position.
    SetPosition(pivot + translation + TransformVector(-pivot));
}

void Matrix3D::SetLookAt(const Vector3& eye, const Vector3& target, const Vector3& up) {
    Vector3 back = eye - target;
    back.Normalize();
    // Takes from up its part along the line of sight. The two must not be parallel, or nothing is
    // left to normalize.
    Vector3 upright = up - back * Vector3::Dot(up, back);
    upright.Normalize();
    const Vector3 side = Vector3::Cross(upright, back);
    SetIdentity();
    // The camera's axes become rows, which is the inverse of its rotation. It looks along negative
    // z: from (0, 0, 5) towards the origin, m[14] is -5, and the target lands at z = -5.
    const Vector3 rows[3] = {side, upright, back};
    for (int row = 0; row < 3; ++row) {
        m[row] = rows[row].x;
        m[row + 4] = rows[row].y;
        m[row + 8] = rows[row].z;
        m[row + 12] = -Vector3::Dot(rows[row], eye);
    }
}

void Matrix3D::SetPerspective(float fovX, float fovY, float nearDistance, float farDistance) {
    SetPerspectiveAspect(fovY, 1, nearDistance, farDistance);
    // Replaces the horizontal scale that came from fovY and the factor 1.
    m[0] = 1 / Tan(fovX / 2);
}

void Matrix3D::SetPerspectiveAspect(float fovY, float aspectFactor, float nearDistance, float farDistance) {
    std::fill(m, m + 16, 0.0f);
    // The factor is height over width, so a wider picture gets a smaller horizontal scale.
    m[0] = aspectFactor / Tan(fovY / 2);
    m[5] = 1 / Tan(fovY / 2);
    // Depth runs from 0 at the near plane to 1 at the far one. With distances 1 and 101, m[10] and
    // m[14] are both -1.01: z = -1 gives 0, and z = -101 gives 101, which is divided by w = 101.
    m[10] = farDistance / (nearDistance - farDistance);
    m[11] = -1;
    m[14] = nearDistance * farDistance / (nearDistance - farDistance);
}

// Maps x0 to -1 and x1 to 1, y1 to -1 and y0 to 1, and depth from -1 at the near distance to 1 at
// the far one. The rectangle needs a width and a height, and the distances must differ, as all
// three are divisors.
void Matrix3D::MakeOrthographic(const Rect& rect, float nearDistance, float farDistance) {
    std::fill(m, m + 16, 0.0f);
    m[0] = 2 / (rect.x1 - rect.x0);
    m[5] = 2 / (rect.y0 - rect.y1);
    m[10] = -2 / (farDistance - nearDistance);
    m[12] = -(rect.x1 + rect.x0) / (rect.x1 - rect.x0);
    m[13] = -(rect.y0 + rect.y1) / (rect.y0 - rect.y1);
    m[14] = -(farDistance + nearDistance) / (farDistance - nearDistance);
    m[15] = 1;
}

void Matrix3D::SetPosition(const Vector3& v) {
    m[12] = v.x;
    m[13] = v.y;
    m[14] = v.z;
}

void Matrix3D::Rotate(float aboutX, float aboutY, float aboutZ) {
    float sx, cx, sy, cy, sz, cz;
    SinCos(aboutX, sx, cx);
    SinCos(aboutY, sy, cy);
    SinCos(aboutZ, sz, cz);
    // Rz x Ry x Rx, row by row.
    const Vector3 rows[3] = {{cz * cy, cz * sy * sx - sz * cx, cz * sy * cx + sz * sx},
                             {sz * cy, sz * sy * sx + cz * cx, sz * sy * cx - cz * sx},
                             {-sy, cy * sx, cy * cx}};
    // Multiplies the axes from the left and leaves the position alone. The column is copied first
    // because its elements are overwritten one by one.
    for (int column = 0; column < 12; column += 4) {
        const Vector3 axis(m[column], m[column + 1], m[column + 2]);
        for (int row = 0; row < 3; ++row)
            m[column + row] = Vector3::Dot(rows[row], axis);
    }
}

// Gives the three axes length 1. Skew between them stays, and so does the position.
void Matrix3D::RemoveScale() {
    for (int column = 0; column < 12; column += 4) {
        Vector3 axis(m[column], m[column + 1], m[column + 2]);
        axis.Normalize();
        std::copy_n(axis.Data(), 3, m + column);
    }
}

// The signed determinant of what is left of `a` without one row and one column.
static float Cofactor(const Matrix3D& a, int row, int column) {
    float left[9];
    int count = 0;
    for (int r = 0; r < 4; ++r)
        for (int c = 0; c < 4; ++c)
            if (r != row && c != column)
                left[count++] = a.m[r + 4 * c];
    const float minor =
        Matrix3D::Determinant3(left[0], left[1], left[2], left[3], left[4], left[5], left[6], left[7], left[8]);
    return (row + column) % 2 == 0 ? minor : -minor;
}

float Matrix3D::Determinant4(const Matrix3D& a) {
    float sum = 0;
    for (int i = 0; i < 4; ++i)
        sum += a.m[i] * Cofactor(a, i, 0);
    return sum;
}

// Compared exactly, since the short way in Invert takes these four values for granted.
static bool IsAffine(const Matrix3D& a) {
    return a.m[3] == 0 && a.m[7] == 0 && a.m[11] == 0 && a.m[15] == 1;
}

bool Matrix3D::Invert(const Matrix3D& source) {
    // A copy, so that a matrix can be inverted into itself.
    const Matrix3D a = source;
    if (!IsAffine(a)) {
        const float determinant = Determinant4(a);
        // Written as a negation so that NaN is refused as well. Nothing has been stored yet, so a
        // failure leaves this matrix as it was.
        if (!(Abs(determinant) >= Singular))
            return false;
        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 4; ++column)
                m[column + 4 * row] = Cofactor(a, row, column) * (1 / determinant);
        return true;
    }
    const float determinant = Determinant3(a.m[0], a.m[4], a.m[8], a.m[1], a.m[5], a.m[9], a.m[2], a.m[6], a.m[10]);
    // The determinant shrinks with the cube of an even scale: 0.005 gives 1.25e-7 and passes,
    // 0.004 gives 6.4e-8 and is refused.
    if (!(Abs(determinant) >= Singular))
        return false;
    const float factor = 1 / determinant;
    const auto element = [&](int row, int column) { return a.m[row % 3 + 4 * (column % 3)]; };
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            // Taking the next two rows and columns in turn gives the cofactor's sign by itself.
            m[column + 4 * row] = (element(row + 1, column + 1) * element(row + 2, column + 2) -
                                   element(row + 1, column + 2) * element(row + 2, column + 1)) *
                                  factor;
    m[3] = m[7] = m[11] = 0;
    m[15] = 1;
    // The inverse of p -> Rp + t moves by -R't, R' being the inverse of R, so the nine elements
    // above must be in place first.
    SetPosition(-TransformVector(a.GetPosition()));
    return true;
}

bool Matrix3D::PreMultiplyByInverse(Matrix3D& target, const Matrix3D& a) {
    Matrix3D inverse;
    if (!inverse.Invert(a))
        return false;
    target = inverse * target;
    return true;
}

// By way of the quaternion (x, y, z, w) = (axis * sin(angle / 2), cos(angle / 2)). Sums and differences of the elements
// give four times each product of two of its components; the products with the largest component are the quaternion but
// for a factor, and none of them is the small difference of large numbers, be the turn next to none or to a half.
void Matrix3D::GetAxisAngle(float& angle, Vector3& axis) const {
    const float xy = m[1] + m[4], xz = m[2] + m[8], yz = m[6] + m[9];
    const float xw = m[6] - m[9], yw = m[8] - m[2], zw = m[1] - m[4];
    const float products[4][4] = {
        {1 + m[0] - m[5] - m[10], xy, xz, xw},
        {xy, 1 - m[0] + m[5] - m[10], yz, yw},
        {xz, yz, 1 - m[0] - m[5] + m[10], zw},
        {xw, yw, zw, 1 + m[0] + m[5] + m[10]},
    };
    // The four diagonal values add up to 4, so the largest is at least 1. For a quarter turn about
    // z they are 0, 0, 2, 2; the row taken is (0, 0, 2, 2), and the angle is 2 * atan2(2, 2), half
    // of pi.
    int largest = 0;
    for (int i = 1; i < 4; ++i)
        if (products[i][i] > products[largest][largest])
            largest = i;
    const float* const q = products[largest];
    constexpr float noise = 1e-6f;
    // A quaternion and its negative are the same rotation. Turning the sign keeps the angle from 0
    // to pi, and the small margin stops rounding from flipping the axis at a half turn.
    axis = Vector3(q[0], q[1], q[2]) * (q[3] < -noise ? -1.0f : 1.0f);
    const float sine = axis.Length();
    angle = sine < noise ? 0 : 2 * std::atan2(sine, Abs(q[3]));
    // Without a turn any axis would do, and y is given.
    axis = sine < noise ? Vector3(0, 1, 0) : axis * (1 / sine);
}

// Multiplies by the transpose, which undoes the rotation only if the axes have length 1 and are at
// right angles.
void Matrix3D::InverseRotateVector(Vector3& v) const {
    v = {m[0] * v.x + m[1] * v.y + m[2] * v.z, m[4] * v.x + m[5] * v.y + m[6] * v.z,
         m[8] * v.x + m[9] * v.y + m[10] * v.z};
}

bool Matrix3D::AlmostEqual(const Matrix3D& other, float epsilon) const {
    return std::equal(m, m + 16, other.m, [=](float a, float b) { return Abs(a - b) <= epsilon; });
}

bool Matrix3D::AlmostEqual3x3(const Matrix3D& other, float epsilon) const {
    for (int column = 0; column < 12; column += 4)
        for (int row = 0; row < 3; ++row)
            if (!(Abs(m[column + row] - other.m[column + row]) <= epsilon))
                return false;
    return true;
}

// The first element in storage order that differs by more than the tolerance decides. Without one,
// neither matrix is less.
bool Matrix3D::Less(const Matrix3D& a, const Matrix3D& b, float tolerance) {
    for (int i = 0; i < 16; ++i)
        if (Abs(a.m[i] - b.m[i]) > tolerance)
            return a.m[i] < b.m[i];
    return false;
}
}
