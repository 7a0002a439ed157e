/*
 * Throws a copy of a cleared block's picture into the air and lets it drop off the board. Fly
 * builds the copy and adds it to the manager's animateItems, Drop moves it frame by frame and then
 * destroys it, and OnDestroy takes it off that list. The turn ends only once the list is empty, so
 * an entry left behind would hold up the turn.
 */
using System.Collections;
using Mellowfig.Scripts.Blocks;

namespace Mellowfig.Scripts.Core;

/// <summary>Shows how a destroyed block falls off the match-three board.</summary>
public sealed class AnimateItems : Component
{
    private const float Time = 0.7f;
    private const float Rise = 5;
    private const float Gravity = 28;
    private const int InFront = 40;

    /// <summary>Whether this animation must finish before the board looks for the next matches.</summary>
    internal bool target { get; private set; }

    public static void Fly(Square block, Vector3 position)
    {
        if (LevelManager.Instance is not { } manager || block.Get<SpriteInWorld>() is not { } look) return;
        var thing = new SceneObject("block");
        thing.Transform.Position = position with { Z = -1 };
        thing.Transform.LocalScale = block.Transform.Scale;
        var picture = thing.Add<SpriteInWorld>();
        (picture.Sprite, picture.Order) = (look.Sprite, InFront);
        var flight = thing.Add<AnimateItems>();
        manager.animateItems.Add(flight);
        flight.StartRoutine(flight.Drop());
    }

    protected override void OnDestroy() => LevelManager.Instance?.animateItems.Remove(this);

    private IEnumerator Drop()
    {
        // Sideways speed is random, from -1.5 to 1.5 units per second.
        var speed = new Vector3(World.Random.NextSingle() * 3 - 1.5f, Rise, 0);
        for (var age = 0f; age < Time; age += World.Time.Delta)
        {
            // Speed changes before position. From 5 upwards, the block peaks after about 0.18
            // seconds (5 / 28) and then falls.
            speed.Y -= Gravity * World.Time.Delta;
            Transform.Position += speed * World.Time.Delta;
            Transform.LocalAngles += new Vector3(0, 0, -speed.X * 120 * World.Time.Delta);
            yield return null;
        }
        Object.Destroy();
    }
}
