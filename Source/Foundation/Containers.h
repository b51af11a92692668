#pragma once
#include "Foundation/BasicArray.h"
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <set>
#include <typeinfo>

namespace PLOQ {
// Orders by the type's own operator<.
template <class T> struct Less : std::less<T> {};

// Orders texts without regard to letter case: for file names, preference keys and options.
template <class T> struct StringCaseInsensitiveLess {
    bool operator()(const T& a, const T& b) const { return a.LessNoCase(b); }
};

// Orders types by their plain class names, so that the order is the same in every build.
struct TypeInfoLess {
    bool operator()(const std::type_info* a, const std::type_info* b) const;
    bool operator()(const std::type_info& a, const std::type_info& b) const { return operator()(&a, &b); }
};

template <class A, class B> struct Pair {
    A first{};
    B second{};

    friend bool operator==(const Pair&, const Pair&) = default;
    friend bool operator<(const Pair& a, const Pair& b) {
        return a.first < b.first || (!(b.first < a.first) && a.second < b.second);
    }
};
template <class A, class B> Pair(A, B) -> Pair<A, B>;

template <class A, class B, class C> struct Triple {
    A first{};
    B second{};
    C third{};

    friend bool operator==(const Triple&, const Triple&) = default;
};
template <class A, class B, class C> Triple(A, B, C) -> Triple<A, B, C>;

// The standard container `Base` with a virtual destructor and the questions that BasicArray answers too.
template <class Base> class Container : public Base {
public:
    using Base::Base;
    Container() = default;
    Container(const Container&) = default;
    Container(Container&&) noexcept = default;
    Container& operator=(const Container&) = default;
    Container& operator=(Container&&) noexcept = default;
    virtual ~Container() = default;

    unsigned Size() const { return static_cast<unsigned>(Base::size()); }
    bool IsEmpty() const { return Base::empty(); }
    void Clear() { Base::clear(); }
    template <class Key> bool Contains(const Key& key) const { return Base::find(key) != Base::end(); }
};

template <class K, class V, class Order = Less<K>> using BasicMap = Container<std::map<K, V, Order>>;
template <class T, class Order = Less<T>> using BasicSet = Container<std::set<T, Order>>;
template <class K, class V, class Order = Less<K>> using BasicMultimap = Container<std::multimap<K, V, Order>>;
template <class T, class Order = Less<T>> using BasicMultiset = Container<std::multiset<T, Order>>;
template <class T> using BasicList = Container<std::list<T>>;
template <class T> using BasicDeque = Container<std::deque<T>>;
}
