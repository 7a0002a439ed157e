using System.Numerics;
using Jitter2.Dynamics;

namespace Engine;

/// <summary>Reports which colliders touch each other, and decides which of them bounce.</summary>
public sealed partial class PhysicsSpace
{
    /// <summary>The lowest speed at which the physics library lets things bounce, in units per second.</summary>
    private const float LibraryBounceThreshold = 1;

    /// <summary>
    /// The colliders that touch each other, with the number of their contacts. Each triangle of a mesh has its own contact.
    /// </summary>
    private readonly Dictionary<(Collider, Collider), int> touching = [];

    private readonly List<(Collider, Collider)> touched = [];

    /// <summary>The lowest speed at which things bounce off each other, in units per second.</summary>
    public float BounceThreshold { get; set; } = LibraryBounceThreshold;

    private void AddContact(RigidBody reporter, Arbiter arbiter)
    {
        if (GetColliderPair(reporter, arbiter) is not { } pair) return;
        touching.TryGetValue(pair, out var pieces);
        touching[pair] = pieces + 1;
        if (pieces == 0) touched.Add(pair);
    }

    private void RemoveContact(RigidBody reporter, Arbiter arbiter)
    {
        if (GetColliderPair(reporter, arbiter) is not { } pair || !touching.TryGetValue(pair, out var pieces)) return;
        if (pieces > 1) touching[pair] = pieces - 1;
        else touching.Remove(pair);
    }

    private void RemoveContactsOf(Collider collider)
    {
        foreach (var pair in touching.Keys)
            if (pair.Item1 == collider || pair.Item2 == collider) touching.Remove(pair);
    }

    /// <summary>Returns the two colliders of a contact, or null if the other body reports the same contact.</summary>
    private static (Collider, Collider)? GetColliderPair(RigidBody reporter, Arbiter arbiter)
    {
        if (arbiter.Body1.Tag is Body && arbiter.Body1 != reporter) return null;
        var key = arbiter.Handle.Data.Key;
        return FindCollider(arbiter.Body1, key) is { } first && FindCollider(arbiter.Body2, key) is { } second ? (first, second) : null;
    }

    private static Collider? FindCollider(RigidBody solid, ArbiterKey contactKey)
    {
        // A rigid body without a Body component contains only one collider.
        if (solid.Tag is not Body) return solid.Shapes.Count > 0 ? (solid.Shapes[0] as IColliderShape)?.Owner : null;
        foreach (var shape in solid.Shapes)
            if (shape.ShapeId == contactKey.Key1 || shape.ShapeId == contactKey.Key2) return (shape as IColliderShape)?.Owner;
        return null;
    }

    private void NotifyContactListeners()
    {
        for (var i = 0; i < touched.Count; i++)
        {
            var (a, b) = touched[i];
            NotifyOfContact(a, b);
            NotifyOfContact(b, a);
        }
        touched.Clear();
    }

    private void NotifyOfContact(Collider receiver, Collider other)
    {
        NotifyOfContact(receiver.Object, other);
        if (receiver.Body is { } body && body.Object != receiver.Object) NotifyOfContact(body.Object, other);
    }

    private void NotifyOfContact(SceneObject receiver, Collider other)
    {
        for (var i = 0; i < receiver.Components.Count; i++)
        {
            if (receiver.Components[i] is not (IContactListener listener and Component { IsRunning: true })) continue;
            try
            {
                listener.OnContact(other);
            }
            catch (Exception failure)
            {
                world.Log.Exception(failure, listener);
            }
        }
    }

    /// <summary>
    /// Applies this world's <see cref="BounceThreshold"/> to new contacts, because the physics library always uses its own.
    /// </summary>
    private void ApplyBounceThreshold()
    {
        if (BounceThreshold == LibraryBounceThreshold) return;
        foreach (ref var contact in space.RawData.ActiveContacts)
        {
            if (contact.Restitution == 0) continue;
            SetBounceOfNewContact(contact, ref contact.Contact0, ContactData.MaskContact0);
            SetBounceOfNewContact(contact, ref contact.Contact1, ContactData.MaskContact1);
            SetBounceOfNewContact(contact, ref contact.Contact2, ContactData.MaskContact2);
            SetBounceOfNewContact(contact, ref contact.Contact3, ContactData.MaskContact3);
        }
    }

    private void SetBounceOfNewContact(in ContactData pair, ref ContactData.Contact contact, uint contactMask)
    {
        if ((pair.UsageMask & contactMask) == 0 || (contact.Flag & ContactData.Contact.Flags.NewContact) == 0) return;
        ref var a = ref pair.Body1.Data;
        ref var b = ref pair.Body2.Data;
        var speed = (Vector3)(b.Velocity - a.Velocity)
            + Vector3.Cross(b.AngularVelocity, contact.RelativePosition2) - Vector3.Cross(a.AngularVelocity, contact.RelativePosition1);
        var nearing = -Vector3.Dot(speed, contact.Normal);
        if (nearing < MathF.Max(BounceThreshold, LibraryBounceThreshold))
            contact.Bias = nearing >= BounceThreshold ? pair.Restitution * MathF.Max(nearing, 0) : 0;
    }
}
