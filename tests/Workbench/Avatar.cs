/*
 * Builds one walking figure per call from shared meshes and gives its limbs to a Walker, which
 * moves it on a circle. The number decides between the path and the inner area, and the passed
 * Random varies the rest, so the order of the draws matters if a seed is to give the same crowd
 * again.
 */
using System.Numerics;
using Engine;

namespace Workbench;

internal static class Avatar
{
    private static readonly uint[] Hair = [0x4a3328, 0x2b2b33, 0xb4743a, 0xe6c27a];

    public static void AddAvatar(SceneObject root, Shapes shapes, Random random, int number, uint shirtColor)
    {
        var avatar = Shapes.AddObject($"Avatar {number}", root);
        var walker = avatar.Add<Walker>();
        // Every second avatar walks on the path, which leads through the gate.
        walker.CircleRadius = number % 2 == 0 ? 10 + random.NextSingle() * 2.4f : 3.5f + random.NextSingle() * 5;
        // Even numbers get a radius from 10 to 12.4, around the gate's distance of 11.2. Odd ones
        // stay between 3.5 and 8.5.
        walker.StartAngle = random.NextSingle() * 360;
        // About half of the odd avatars stand still. Even ones don't draw the extra number,
        // because the condition stops early.
        walker.Speed = number % 2 != 0 && random.Next(2) == 0 ? 0 : 0.8f + random.NextSingle();
        var body = avatar.Add<Body>();
        body.IsKinematic = true;
        var capsule = avatar.Add<CapsuleCollider>();
        (capsule.Radius, capsule.Height, capsule.Center) = (0.35f, 1.7f, new Vector3(0, 0.9f, 0));

        // All avatars share a few meshes in different colours, so that a crowd needs only a few draw calls.
        Shapes.AddModel("Shirt", avatar, shapes.Ball, shirtColor, new Vector3(0, 0.78f, 0), new Vector3(0.62f, 0.78f, 0.5f));
        Shapes.AddModel("Head", avatar, shapes.Head, 0xffffff, default, Vector3.One);
        Shapes.AddModel(
            "Hair", avatar, shapes.Ball, Hair[random.Next(Hair.Length)], new Vector3(0, 1.58f, -0.06f), new Vector3(0.9f, 0.72f, 0.86f));
        foreach (var side in new[] { -1, 1 })
        {
            // The leg is an empty pivot at the hip, with its shape hanging below, so turning the
            // pivot swings the foot.
            var leg = Shapes.AddObject("Leg", avatar, new Vector3(0.13f * side, 0.5f, 0));
            Shapes.AddModel("Shape", leg, shapes.Cylinder, 0x3d4a66, new Vector3(0, -0.5f, 0), new Vector3(0.2f, 0.5f, 0.2f));
            walker.Legs.Add(leg);
            var arm = Shapes.AddObject("Arm", avatar, new Vector3(0.3f * side, 1.02f, 0));
            Shapes.AddModel("Shape", arm, shapes.Ball, shirtColor, new Vector3(0.05f * side, -0.2f, 0), new Vector3(0.2f, 0.5f, 0.2f));
            walker.Arms.Add(arm);
        }
    }
}
