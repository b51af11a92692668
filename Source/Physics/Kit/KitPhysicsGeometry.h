#pragma once
#include "Physics/Kit/KitForm.h"
#include "Physics/PhysicsGeometry.h"
#include <deque>
#include <mutex>

namespace PLOQ {
// The kit's side of a geometry: what shapes are made of it.
class KitPhysicsGeometry : public IUnknown {
public:
    static constexpr InterfaceId Id{"435e7f25-90bd-49d5-b3dd-5b0217d74048"};

    // Lives as long as the geometry, and always tells how it looks at the moment.
    virtual const KitOutline& GetOutline(int configuration) const = 0;
    // Of everything that it can become.
    virtual KitBounds GetBounds() const = 0;
    // Makes it bigger, or smaller below 0; never bigger than it was created, and never smaller than nothing.
    virtual void Inflate(float /*amount*/) {}
    virtual void ResetInflation() {}
};

// The geometries that can be inflated, all at once. Each of them leaves the list when it goes; any thread may drop the
// last reference to one.
class KitGeometryList : public Object {
public:
    void Add(KitPhysicsGeometry* geometry);
    void Remove(KitPhysicsGeometry* geometry);
    void Inflate(float amount);
    void ResetInflation();
    unsigned Size() const;

private:
    mutable std::mutex mutex;
    BasicArray<KitPhysicsGeometry*> geometries;
};

// A geometry of a single form.
template <class Interface, PhysicsGeometry::Type type>
class KitPhysicsSingleGeometry : public Interface, public KitPhysicsGeometry {
public:
    KitPhysicsSingleGeometry(const KitForm& newForm, KitGeometryList* newList)
        : form(newForm), created(newForm), outline{{&form, btTransform::getIdentity()}}, list(newList) {
        if (list)
            list->Add(this);
    }
    ~KitPhysicsSingleGeometry() override {
        if (list)
            list->Remove(this);
    }

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<KitPhysicsGeometry, Interface, PhysicsGeometry>(this, id, found);
    }
    PhysicsGeometry::Type GetType() const override { return type; }
    const KitOutline& GetOutline(int) const override { return outline; }
    KitBounds GetBounds() const override { return created.GetBounds(); }
    void ResetInflation() override { form = created; }

protected:
    // A size that would come to nothing stays as it is.
    static void Grow(btScalar& size, btScalar amount, btScalar createdSize) {
        if (size + amount > 0)
            size = btMin(size + amount, createdSize);
    }

    KitForm form;
    const KitForm created;

private:
    KitOutline outline;
    RefPointer<KitGeometryList> list;
};

class KitPhysicsGeometryBox : public KitPhysicsSingleGeometry<PhysicsGeometryBox, PhysicsGeometry::Box> {
public:
    KitPhysicsGeometryBox(const Vector3& halfExtents, KitGeometryList* list);
    Vector3 GetHalfExtents() const override;
    void Inflate(float amount) override;
};

class KitPhysicsGeometrySphere : public KitPhysicsSingleGeometry<PhysicsGeometrySphere, PhysicsGeometry::Sphere> {
public:
    KitPhysicsGeometrySphere(float radius, KitGeometryList* list);
    float GetRadius() const override;
    void Inflate(float amount) override { Grow(form.radius, amount, created.radius); }
};

class KitPhysicsGeometryCapsule : public KitPhysicsSingleGeometry<PhysicsGeometryCapsule, PhysicsGeometry::Capsule> {
public:
    KitPhysicsGeometryCapsule(float radius, float length, KitGeometryList* list);
    float GetRadius() const override { return static_cast<float>(form.radius); }
    float GetLength() const override { return static_cast<float>(form.length); }
    void Inflate(float amount) override { Grow(form.radius, amount, created.radius); }
};

class KitPhysicsGeometryCylinder : public KitPhysicsSingleGeometry<PhysicsGeometryCylinder, PhysicsGeometry::Cylinder> {
public:
    KitPhysicsGeometryCylinder(float radius, float height, KitGeometryList* list);
    float GetRadius() const override { return static_cast<float>(form.halfSize.x()); }
    float GetHeight() const override { return static_cast<float>(form.halfSize.y() * 2); }
    void Inflate(float amount) override;
};

class KitPhysicsGeometrySampledHeightField
    : public KitPhysicsSingleGeometry<PhysicsGeometrySampledHeightField, PhysicsGeometry::SampledHeightField> {
public:
    // At least two rows and columns, and a height for each sample.
    KitPhysicsGeometrySampledHeightField(int rows, int columns, const Vector3& scale, bool flag,
                                         const BasicArray<float>& heights);
    void GetSampleCount(int& rows, int& columns) const override;
    Vector3 GetScale() const override { return scale; }
    bool GetFlag() const override { return flag; }
    float GetHeight(int row, int column) const override;

private:
    Vector3 scale;
    bool flag;
    BasicArray<float> heights;
};

class KitPhysicsGeometryConfigable : public PhysicsGeometryConfigable, public KitPhysicsGeometry {
public:
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<KitPhysicsGeometry, PhysicsGeometryConfigable, PhysicsGeometry>(this, id, found);
    }
    Type GetType() const override { return Configable; }
    bool AddConfiguration(int configuration, const PhysicsPlacedConfiguredGeometry* items, int count) override;
    int GetConfigurationCount() const override { return static_cast<int>(configurations.size()); }
    int GetGeometryCount(int configuration) const override;
    bool GetGeometry(int configuration, int index, PhysicsPlacedConfiguredGeometry& found) const override;

    const KitOutline& GetOutline(int configuration) const override;
    KitBounds GetBounds() const override { return bounds; }

private:
    struct Configuration {
        BasicArray<PhysicsPlacedConfiguredGeometry> items;
        KitOutline outline;
    };
    const Configuration* Find(int configuration) const;

    std::deque<Configuration> configurations; // shapes point to the outlines
    KitBounds bounds = KitBounds::Empty();
};

// The kit's side of a geometry; null for null and for one that another engine has made.
inline KitPhysicsGeometry* GetKitSide(PhysicsGeometry* geometry) {
    return QueryFor<KitPhysicsGeometry>(geometry).Get();
}
}
