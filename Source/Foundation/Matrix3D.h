#pragma once
#include "Foundation/Rect.h"
#include "Foundation/Vector3.h"

namespace PLOQ {
// A transform of points. Element (row, column) lies at m[row + 4 * column]: the columns are the images of the axes, and
// m[12], m[13], m[14] the translation. In A * B, B acts first. All angles are radians.
struct Matrix3D {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    Matrix3D() = default;
    // The product a x b.
    Matrix3D(const Matrix3D& a, const Matrix3D& b) { Multiply(*this, a, b); }

    static const Matrix3D& Identity();
    // `out` must be neither a nor b.
    static void Multiply(Matrix3D& out, const Matrix3D& a, const Matrix3D& b);
    friend Matrix3D operator*(const Matrix3D& a, const Matrix3D& b) { return {a, b}; }
    Matrix3D& operator*=(const Matrix3D& actsFirst) { return *this = Matrix3D(*this, actsFirst); }
    float operator[](int index) const { return m[index]; }
    float& operator[](int index) { return m[index]; }

    void SetIdentity() { *this = Identity(); }
    void SetScale(float x, float y, float z);
    void SetTranslation(const Vector3& v);
    void SetRotationAboutX(float angle);
    void SetRotationAboutY(float angle);
    // Turns about z first, then x, then y.
    void SetEulerRotation(float aboutX, float aboutY, float aboutZ);
    void GetEulerRotation(float& aboutX, float& aboutY, float& aboutZ) const;
    // Counter-clockwise seen from the tip of the axis, which may have any length.
    void SetRotation(const Vector3& axis, float angle);
    // Turns about a line through the pivot, then moves by the translation.
    void SetRotationAbout(const Vector3& axis, const Vector3& translation, const Vector3& pivot, float angle);
    void SetLookAt(const Vector3& eye, const Vector3& target, const Vector3& up);
    // Depths come out from 0 to 1, unlike those of MakeOrthographic.
    void SetPerspective(float fovX, float fovY, float nearDistance, float farDistance);
    void SetPerspectiveAspect(float fovY, float aspectFactor, float nearDistance, float farDistance);
    // Depths come out from -1 to 1; y0 of the rectangle is the top.
    void MakeOrthographic(const Rect& rect, float nearDistance, float farDistance);

    // The images of the axes, as they lie in the matrix.
    Vector3 GetAxisX() const { return {m[0], m[1], m[2]}; }
    Vector3 GetAxisY() const { return {m[4], m[5], m[6]}; }
    Vector3 GetAxisZ() const { return {m[8], m[9], m[10]}; }
    // The translation as it lies in the matrix.
    Vector3 GetPosition() const { return {m[12], m[13], m[14]}; }
    void SetPosition(const Vector3& v);
    void Translate(const Vector3& v) { SetPosition(GetPosition() + v); }
    // Turn what the matrix has turned already, about the fixed axes: x first, then y, then z. The place stays.
    void Rotate(float aboutX, float aboutY, float aboutZ);
    void RotateX(float angle) { Rotate(angle, 0, 0); }
    void RotateY(float angle) { Rotate(0, angle, 0); }
    void RotateZ(float angle) { Rotate(0, 0, angle); }
    void RemoveScale();

    // Both answer false, and change nothing, when there is no inverse.
    [[nodiscard]] bool Invert(const Matrix3D& source);
    static bool PreMultiplyByInverse(Matrix3D& target, const Matrix3D& a);

    // The turn that the upper 3x3 makes, from 0 to pi. Without one the axis is y.
    void GetAxisAngle(float& angle, Vector3& axis) const;

    Vector3 TransformPoint(const Vector3& p) const {
        return {m[0] * p.x + m[4] * p.y + m[8] * p.z + m[12], m[1] * p.x + m[5] * p.y + m[9] * p.z + m[13],
                m[2] * p.x + m[6] * p.y + m[10] * p.z + m[14]};
    }
    // A direction: without the translation.
    Vector3 TransformVector(const Vector3& v) const {
        return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
                m[2] * v.x + m[6] * v.y + m[10] * v.z};
    }
    // By the transpose of the upper 3x3, which is its inverse when it only turns.
    void InverseRotateVector(Vector3& v) const;

    bool AlmostEqual(const Matrix3D& other, float epsilon) const;
    bool AlmostEqual3x3(const Matrix3D& other, float epsilon) const;
    friend bool operator==(const Matrix3D& a, const Matrix3D& b) { return a.AlmostEqual(b, Epsilon); }
    static float DistanceSquaredOfPositions(const Matrix3D& a, const Matrix3D& b) {
        return Vector3::DistanceSquared(a.GetPosition(), b.GetPosition());
    }
    // The first element that differs by more than the tolerance decides. That is no strict ordering: it serves tree
    // containers only, never std::sort.
    static bool Less(const Matrix3D& a, const Matrix3D& b, float tolerance);

    // Of a 3x3 matrix given row by row.
    static float Determinant3(float a, float b, float c, float d, float e, float f, float g, float h, float i) {
        return a * (e * i - f * h) - b * (i * d - f * g) + c * (h * d - e * g);
    }
    static float Determinant4(const Matrix3D& matrix);
};
}
