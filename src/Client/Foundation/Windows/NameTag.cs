namespace Client;

/// <summary>
/// Holds what is written over somebody's head there. Who is nearer to the camera has the front one, and a name that would lie over
/// that one, over anybody's head, or under what stands at the screen's edge, is left out.
/// </summary>
public sealed class NameTag : Component
{
    /// <summary>Heads side by side move by so much while they breathe and talk.</summary>
    private const float Breath = 0.2f;

    /// <summary>A feeling is so small, and grows back within so many seconds, when it would cover somebody's name or a sign.</summary>
    private const float SmallFeeling = 0.5f;
    private const float Growing = 0.3f;

    /// <summary>Plates may lie over each other by their margins, but not by their letters.</summary>
    private static readonly Vector2 Margin = new(20, 8);

    /// <summary>All that is shown.</summary>
    public SceneObject content;

    /// <summary>What has the name on it.</summary>
    public AlphaGroup plate;

    /// <summary>How they feel, in a bubble over the name.</summary>
    public AlphaGroup? feeling;

    /// <summary>From the point over the head down to its middle, and from there to its edge.</summary>
    public float Head = 0.5f;
    public float HeadRadius = 0.35f;

    private float distance;

    // On the screen: the plate, the head below it, and how far that reaches.
    private Vector2 place;
    private Vector2 head;
    private float headRadius;

    /// <summary>Follows a head as the camera sees it now.</summary>
    /// <param name="lift">How much higher the tag is held than usual: names of two who stand close share the room.</param>
    public void Follow(Camera camera, Vector3 point, bool isSeen, float lift = 0)
    {
        distance = Vector3.Distance(point, camera.Transform.Position);
        // Who is not seen makes way, too.
        if (Object.ChildIndex is > 0 and var index
            && Object.Parent!.Children[index - 1].Get<NameTag>() is { } under && under.distance < distance - Breath)
            Object.ChildIndex = index - 1;
        content.IsActive = isSeen;
        if (!isSeen) return;
        UIUtils.PutOver(this, camera, point + Vector3.UnitY * lift);
        if (plate.Get<UIRect>() is { } rect) place = rect.ToSurface(rect.Corner + rect.Actual / 2);
        head = OnScreen(point - Vector3.UnitY * Head);
        headRadius = Vector2.Distance(OnScreen(point), head) * HeadRadius / Head;
        plate.Alpha = IsCovered() ? 0 : 1;
        if (feeling is { Object.IsActive: true }) ShowFeeling(camera, feeling);

        Vector2 OnScreen(Vector3 spot)
        {
            var seen = camera.ToScreen(spot);
            return new Vector2(seen.X, seen.Y);
        }
    }

    private void ShowFeeling(Camera camera, AlphaGroup feeling)
    {
        var (middle, half) = FindBubble(feeling, 1);
        // Half a bubble would look out from behind what stands at the screen's edge.
        feeling.Alpha = CornerPlace.IsOver(World, middle, half) ? 0 : 1;
        var goal = World.Visuals.HasLetters(camera, middle, half) || IsOverName(middle, half) ? SmallFeeling : 1;
        var size = feeling.Transform.LocalScale.X;
        var step = World.Time.Delta / Growing;
        feeling.Transform.LocalScale = new Vector3(Math.Clamp(goal, size - step, size + step));
    }

    /// <summary>Where a feeling of some size is seen: it stands on its lower edge, small or large.</summary>
    private static (Vector2 Middle, Vector2 Half) FindBubble(AlphaGroup feeling, float size)
    {
        var rect = feeling.Get<UIRect>()!;
        var half = rect.Actual / 2 * size;
        return (rect.ToSurface(default) + half with { X = 0 }, half);
    }

    /// <summary>Whether somebody else's name is read in a part of the screen.</summary>
    private bool IsOverName(Vector2 middle, Vector2 half)
    {
        var tags = Object.Parent!.Children;
        for (var i = 0; i < tags.Count; i++)
        {
            if (i == Object.ChildIndex || tags[i].Get<NameTag>() is not { content.IsActiveInTree: true, plate.Alpha: > 0 } tag) continue;
            if (Maths.Overlap(middle, half, tag.place, tag.plate.Get<UIRect>()!.Actual / 2)) return true;
        }
        return false;
    }

    /// <summary>
    /// Whether somebody's head, or the name or feeling of somebody nearer, is here, or what stands at the screen's edge. Once it is, it
    /// takes a little more room.
    /// </summary>
    private bool IsCovered()
    {
        var tags = Object.Parent!.Children;
        var margin = plate.Alpha > 0 ? Margin : default;
        var own = plate.Get<UIRect>()!.Actual / 2 - margin;
        if (CornerPlace.IsOver(World, place, own)) return true;
        for (var i = 0; i < tags.Count; i++)
        {
            if (i == Object.ChildIndex || tags[i].Get<NameTag>() is not { content.IsActiveInTree: true } other) continue;
            if (Meets(other.head, new Vector2(other.headRadius))) return true;
            if (i < Object.ChildIndex) continue;
            if (other.plate.Alpha > 0 && Meets(other.place, other.plate.Get<UIRect>()!.Actual / 2)) return true;
            if (other.feeling is not { Object.IsActive: true, Alpha: > 0 } bubble) continue;
            var (middle, half) = FindBubble(bubble, SmallFeeling);
            if (Meets(middle, half)) return true;
        }
        return false;

        bool Meets(Vector2 middle, Vector2 half) => Maths.Overlap(place, own, middle, half);
    }
}
