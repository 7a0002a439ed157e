using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Collects sprites, text, particles and transparent models, which are drawn in order after the solid objects.</summary>
internal sealed partial class SceneView
{
    private ulong[] keys = new ulong[64];
    private FlatVisual?[] flats = new FlatVisual?[64];
    private int flatCount;

    private void CollectFlatObjects(Visuals visuals, Camera camera, InstanceBuffer instances)
    {
        var frustum = new Frustum(Matrix);
        var view = Viewpoint.FromCamera(camera);
        flatCount = 0;
        for (var i = 0; i < visuals.Flat.Count; i++)
        {
            var flat = visuals.Flat[i];
            if (!camera.Layers.Has(flat.Object.Layer)) continue;
            var (center, radius) = flat.Bounds;
            if (radius > 0 && frustum.IsInView(center, radius))
                AddSorted(flat.Order, Vector3.Dot(center - view.Position, view.Forward), i, flat);
        }
        for (var i = 0; i < visuals.Blended.Count; i++)
        {
            var model = visuals.Blended[i];
            if (model.Color.A <= 0 || !camera.Layers.Has(model.Object.Layer)) continue;
            model.GetBounds(model.Mesh!, out var center, out var radius);
            if (frustum.IsInView(center, radius)) AddSorted(model.Order, Vector3.Dot(center - view.Position, view.Forward), i, null);
        }
        Array.Sort(keys, flats, 0, flatCount);
        for (var i = 0; i < flatCount; i++)
        {
            if (flats[i] is { } flat)
            {
                var first = Flat.Count;
                flat.AddQuads(Flat, view);
                var share = GetVisibility(flat);
                if (screen is not null && flat is TextInWorld text) share *= textFades.GetVisibility(text, screen);
                if (share < 1) Flat.ReduceOpacity(first, share);
                if (flat is Particles { Mesh: { } solid } particles) AddSolidParticles(particles, solid, share, instances);
            }
            else
            {
                var model = visuals.Blended[(int)(keys[i] & 0xffff)];
                Flat.Add(model.Mesh!, model.Picture, instances.Add(new Instance(model)), 1);
            }
        }
        Array.Clear(flats, 0, flatCount);
    }

    /// <summary>
    /// Returns how visible a sprite, text or effect is, from 0 to 1. It fades together with the person or object that it belongs to.
    /// </summary>
    private float GetVisibility(FlatVisual flat)
    {
        var (center, radius) = flat.Bounds;
        return sight is { } line && line.MayNeedFading(center, radius)
            ? line.GetOwnerOpacity(flat.Object) ?? obstacleFades.GetVisibility(flat.Object) : 1;
    }

    private void AddSolidParticles(Particles particles, Mesh solid, float visibility, InstanceBuffer instances)
    {
        if (particles.Count == 0 || visibility <= 0) return;
        Flat.Add(solid, particles.Picture, instances.Count, particles.Count);
        foreach (ref readonly var particle in particles.Living)
        {
            particles.GetLook(particle, out var place, out var size, out var color);
            var turn = Matrix4x4.CreateFromYawPitchRoll(particle.Angle * MathF.PI / 180, particle.Angle * MathF.PI / 90, 0);
            var matrix = Matrix4x4.CreateScale(size) * turn;
            matrix.Translation = place;
            instances.Add(new Instance(matrix, color.Rgba).ReduceOpacity(visibility));
        }
    }

    /// <summary>
    /// Adds an object to the drawing list. The list is sorted by the objects' order, then from far to near, then by index.
    /// </summary>
    private void AddSorted(int order, float distance, int index, FlatVisual? flat)
    {
        if (flatCount == keys.Length)
        {
            Array.Resize(ref keys, flatCount * 2);
            Array.Resize(ref flats, flatCount * 2);
        }
        // Round distances to millimetres, so that objects in the same plane keep their order.
        var depth = (ulong)Math.Clamp(8_388_608 - distance * 1000, 0, 16_777_215);
        var rank = (ulong)(Math.Clamp(order, -8_388_608, 8_388_607) + 8_388_608);
        keys[flatCount] = rank << 40 | depth << 16 | (uint)Math.Min(index, 0xffff);
        flats[flatCount++] = flat;
    }
}
