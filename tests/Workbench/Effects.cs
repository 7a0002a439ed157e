/*
 * Fills the scene with one sample per effect and sets its values in code, so that they can be
 * judged by eye. Objects are created under the given root through Shapes, and the component that
 * is added or fetched there is then configured. The rope's place depends on the gate, which is
 * built elsewhere.
 */
using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>Adds examples of visual effects: particles, a trail, transparent objects, outlines and glow.</summary>
internal static class Effects
{
    public static void AddEffects(SceneObject root, Shapes shapes)
    {
        var sparks = Shapes.AddObject("Fountain", root, new Vector3(5.5f, 0.1f, -4)).Add<Particles>();
        (sparks.IsLooping, sparks.Rate, sparks.Life, sparks.Speed, sparks.Spread) =
            (true, 60, new Vector2(0.9f, 1.3f), new Vector2(5, 6), 12);
        (sparks.Pull, sparks.Size, sparks.EndSize, sparks.Glows) = (new Vector3(0, -9, 0), new Vector2(0.15f, 0.3f), 0.4f, true);
        (sparks.StartColor, sparks.OtherColor) = (Shapes.ToColor(0xffd24d), Shapes.ToColor(0xff6fa0));

        // The petals start anywhere in a wide, flat box and sink slowly, with drag and spin,
        // whereas the sparks leave one point in a narrow, fast jet.
        var petals = Shapes.AddObject("Petals", root, new Vector3(-6, 6, -2)).Add<Particles>();
        (petals.IsLooping, petals.Rate, petals.Life, petals.Speed, petals.Spread) =
            (true, 8, new Vector2(5, 6), new Vector2(0.3f, 0.8f), 180);
        (petals.Room, petals.Pull, petals.Drag, petals.Size, petals.Spin) =
            (new Vector3(3, 0.5f, 3), new Vector3(0.3f, -1.2f, 0), 0.8f, new Vector2(0.12f, 0.2f), new Vector2(-90, 90));
        (petals.Mesh, petals.StartColor) = (Solids.Ball(6), Shapes.ToColor(0xf7a8c4));

        var orbit = Shapes.AddObject("Comet", root, new Vector3(0, 4, 0));
        orbit.Add<Walker>().CircleRadius = 4;
        orbit.Get<Walker>()!.Speed = 5;
        // The star is a child of the walking object and is carried along by it, which gives the
        // trail a path to draw. The trail's end colour has no opacity, so it fades out.
        var star = Shapes.AddObject("Star", orbit, new Vector3(0, 4, 0));
        star.Add<TextInWorld>().Text = "⭐";
        star.Get<TextInWorld>()!.Size = 0.8f;
        var trail = star.Add<Trail>();
        (trail.StartColor, trail.EndColor, trail.StartWidth) = (Shapes.ToColor(0xffc94d), Shapes.ToColor(0xff8f5c).WithAlpha(0), 0.35f);

        var bubble = Shapes.AddModel("Bubble", root, shapes.Ball, 0x9fdcff, new Vector3(-4, 1.4f, -5), new Vector3(2.4f)).Get<Model>()!;
        (bubble.Color, bubble.Rim, bubble.CastsShadow) = (bubble.Color.WithAlpha(0.35f), Color.White, false);

        var lamp = Shapes.AddModel("Lamp", root, shapes.Ball, 0xfff3d6, new Vector3(4, 0.8f, -8), new Vector3(1.2f)).Get<Model>()!;
        (lamp.Outline, lamp.OutlineWidth, lamp.Glow) = (Shapes.ToColor(0xff6fa0), 0.06f, Shapes.ToColor(0xffc94d).WithAlpha(0.4f));

        var rope = Shapes.AddObject("Rope", root).Add<LineInWorld>();
        // The 13 points run from x = -13.1 to about -9.3, which are the places of the gate's posts
        // (-11.2 ± 1.9). The sine lowers the middle point from 2.6 to 2.0. If the gate moves,
        // these numbers must follow.
        for (var i = 0; i <= 12; i++) rope.Points.Add(new Vector3(-13.1f + i * 0.317f, 2.6f - MathF.Sin(i * MathF.PI / 12) * 0.6f, -0.4f));
        (rope.StartColor, rope.EndColor) = (Shapes.ToColor(0x5ab4f0), Shapes.ToColor(0xf26d9d));
    }
}
