#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Object.h"
#include <functional>

namespace PLOQ {
// Subjects tell their observers what happened; observers join and leave by themselves. Neither keeps the other alive,
// and whoever goes first takes leave. All of it happens on one thread.
//
//     class UpdateObserver : public Observer<Updater, UpdateObserver> { public: virtual void Update() = 0; };
//     class Updater : public Notifier<UpdateObserver> {
//         void Run() { Notify(&UpdateObserver::Update); }
//     };
//     observer->SetSubject(updater);
//
// During a callback any observer may leave, join or be destroyed, and so may the subject: everyone who stays is called
// exactly once, and whoever joins is called from the next time on.
//
// A class with several of these bases overrides OnFinalRelease and calls that of each.
template <class O> class Notifier : public virtual Object {
public:
    Notifier() = default;
    // Observers watch one subject, not its copies.
    Notifier(const Notifier&) : Object() {}
    Notifier& operator=(const Notifier&) { return *this; }
    ~Notifier() override {
        for (Iterator* running : iterations)
            running->orphaned = true;
        // Whoever is still here was not told by a final release: this subject lay on a stack.
        for (O* observer : observers)
            observer->ForgetSubject(this);
    }

    // Called by the observer's side; use Observer::SetSubject or ObserverN::AddSubject.
    void AddObserver(O* observer) { observers.PushBack(observer); }
    void RemoveObserver(O* observer);
    void DetachAll();
    unsigned GetObserverCount() const { return observers.Size(); }

    void OnFinalRelease() override { DetachAll(); }

protected:
    // Calls `callback`, a member function of O or anything that takes an O&, for each observer.
    template <class Callback, class... Arguments> void Notify(Callback&& callback, const Arguments&... arguments) {
        Iterator running(*this);
        while (!running.orphaned && running.next < running.end)
            std::invoke(callback, *observers[running.next++], arguments...);
    }

private:
    // One running Notify. It steps out of the way when observers leave, and ends when the subject does.
    struct Iterator {
        explicit Iterator(Notifier& subject) : notifier(subject), end(subject.observers.Size()) {
            notifier.iterations.PushBack(this);
        }
        ~Iterator() {
            if (!orphaned)
                notifier.iterations.PopBack();
        }
        Notifier& notifier;
        unsigned next = 0;
        unsigned end;
        bool orphaned = false;
    };

    BasicArray<O*> observers;
    BasicArray<Iterator*> iterations;
};

// The base of an observer that watches one subject at a time.
template <class S, class O> class Observer : public virtual Object {
public:
    using Subject = S;

    Observer() = default;
    Observer(const Observer&) : Object() {}
    Observer& operator=(const Observer&) { return *this; }
    ~Observer() override {
        if (subject)
            subject->RemoveObserver(static_cast<O*>(this));
    }

    // Leaves the present subject first. Null only leaves.
    void SetSubject(S* newSubject) {
        if (newSubject == subject)
            return;
        Detach();
        // OnDetached may have chosen another one.
        if (!newSubject || subject)
            return;
        subject = newSubject;
        subject->AddObserver(static_cast<O*>(this));
        OnAttached(newSubject);
    }
    void Detach() {
        if (!subject)
            return;
        S* left = subject;
        subject = nullptr;
        left->RemoveObserver(static_cast<O*>(this));
        OnDetached(left);
    }
    S* GetSubject() const { return subject; }

    virtual void OnAttached(S*) {}
    virtual void OnDetached(S*) {}

    void OnFinalRelease() override { Detach(); }
    // Called by a subject that ends.
    void ForgetSubject(const Notifier<O>*) { subject = nullptr; }

private:
    S* subject = nullptr;
};

// The base of an observer that watches any number of subjects.
template <class S, class O> class ObserverN : public virtual Object {
public:
    using Subject = S;

    ObserverN() = default;
    ObserverN(const ObserverN&) : Object() {}
    ObserverN& operator=(const ObserverN&) { return *this; }
    ~ObserverN() override { RemoveAllSubjects(); }

    void AddSubject(S* subject) {
        if (subjects.Contains(subject))
            return;
        subjects.PushBack(subject);
        subject->AddObserver(static_cast<O*>(this));
        OnAttached(subject);
    }
    void RemoveSubject(S* subject) {
        S** place = subjects.Find(subject);
        if (place == subjects.end())
            return;
        subjects.Erase(place);
        subject->RemoveObserver(static_cast<O*>(this));
        OnDetached(subject);
    }
    // OnDetached is not called.
    void RemoveAllSubjects() {
        for (S* subject : subjects)
            subject->RemoveObserver(static_cast<O*>(this));
        subjects.Clear();
    }
    const BasicArray<S*>& GetSubjects() const { return subjects; }

    virtual void OnAttached(S*) {}
    virtual void OnDetached(S*) {}

    void OnFinalRelease() override { RemoveAllSubjects(); }
    // Called by a subject that ends.
    void ForgetSubject(const Notifier<O>* ended) {
        for (S*& subject : subjects)
            if (static_cast<const Notifier<O>*>(subject) == ended) {
                subjects.Erase(&subject);
                return;
            }
    }

private:
    BasicArray<S*> subjects;
};

template <class O> void Notifier<O>::RemoveObserver(O* observer) {
    // From the end: whoever joined last mostly leaves first.
    O** place = observers.end();
    while (place != observers.begin() && place[-1] != observer)
        --place;
    if (place == observers.begin())
        return;
    --place;
    if (iterations.IsEmpty()) {
        observers.RemoveUnordered(place);
        return;
    }
    const unsigned index = static_cast<unsigned>(place - observers.begin());
    observers.Erase(place);
    for (Iterator* running : iterations) {
        running->next -= running->next > index;
        running->end -= running->end > index;
    }
}

template <class O> void Notifier<O>::DetachAll() {
    while (!observers.IsEmpty()) {
        O* observer = observers.Back();
        RemoveObserver(observer);
        observer->ForgetSubject(this);
        observer->OnDetached(static_cast<typename O::Subject*>(this));
    }
}
}
