namespace Client;

/// <summary>
/// Holds what is written over somebody's head there. Who is nearer to the camera has the front one, and a name that would lie over
/// that one, over a head that is seen, or under what stands at the screen's edge, is left out. Whoever is hidden has none: it would be
/// taken for the name of who, or what, stands before them.
/// </summary>
[RunsAt(RunsAtAttribute.AfterCamera + 1)]
public sealed class NameTag : Component
{
    /// <summary>Heads side by side move by so much while they breathe and talk.</summary>
    private const float Breath = 0.2f;

    /// <summary>
    /// A feeling is so small, and grows back within so many seconds, when it would cover somebody's name or feeling, or a sign.
    /// </summary>
    private const float SmallFeeling = 0.5f;
    private const float Growing = 0.3f;

    /// <summary>From the point over the head down to the hips.</summary>
    private const float Hips = 1.2f;

    /// <summary>Plates may lie over each other by their margins, but not by their letters.</summary>
    private static readonly Vector2 Margin = new(20, 8);

    private static readonly LayerMask Solid = LayerMask.Of("Ignore Raycast").Without();

    /// <summary>All that is shown.</summary>
    public SceneObject content;

    /// <summary>What has the name on it.</summary>
    public AlphaGroup plate;

    /// <summary>How they feel, in a bubble over the name.</summary>
    public AlphaGroup? feeling;

    /// <summary>From the point over the head down to its middle, and from there to its edge.</summary>
    public float Head = 0.5f;
    public float HeadRadius = 0.35f;

    /// <summary>Somebody nearer, or a thing, stands before the head.</summary>
    public bool IsBehindOthers { get; private set; }

    /// <summary>The player knows who that is.</summary>
    [NotASetting]
    public bool IsOwn { get; set; }

    private readonly List<Hit> hits = [];
    private Camera? camera;
    private Vector3 face;
    private bool isBehindThing;
    private float distance;

    // On the screen: the plate, the head below it, how far that reaches, and the hips.
    private Vector2 place;
    private Vector2 head;
    private float headRadius;
    private Vector2 hips;

    /// <summary>Follows a head as the camera sees it now.</summary>
    /// <param name="lift">How much higher the tag is held than usual: names of two who stand close share the room.</param>
    public void Follow(Camera camera, Vector3 point, bool isSeen, float lift = 0)
    {
        this.camera = camera;
        distance = Vector3.Distance(point, camera.Transform.Position);
        content.IsActive = isSeen;
        if (!isSeen) return;
        UIUtils.PutOver(this, camera, point + Vector3.UnitY * lift);
        if (plate.Get<UIRect>() is { } rect) place = rect.ToSurface(rect.Corner + rect.Actual / 2);
        face = point - Vector3.UnitY * Head;
        head = OnScreen(face);
        headRadius = Vector2.Distance(OnScreen(point), head) * HeadRadius / Head;
        hips = OnScreen(point - Vector3.UnitY * Hips);

        Vector2 OnScreen(Vector3 spot)
        {
            var seen = camera.ToScreen(spot);
            return new Vector2(seen.X, seen.Y);
        }
    }

    /// <summary>Whether the feeling is seen in a part of the screen.</summary>
    /// <param name="half">From its middle to its corner.</param>
    /// <param name="size">How large the feeling is taken to be.</param>
    public bool IsFelt(Vector2 middle, Vector2 half, float size = SmallFeeling)
    {
        if (feeling is not { Object.IsActiveInTree: true, Alpha: > 0 }) return false;
        var bubble = FindBubble(feeling, size);
        return Maths.Overlap(middle, half, bubble.Middle, bubble.Half);
    }

    /// <summary>Decides what is shown of all tags, once each is where the camera sees it now: in a slow frame people come far.</summary>
    public void ShowAll()
    {
        if (Object.Parent is not { Children: var all }) return;
        for (var i = 1; i < all.Count; i++) all[i].Get<NameTag>()?.MakeWay();
        for (var i = 0; i < all.Count; i++) all[i].Get<NameTag>()?.LookRound();
        for (var i = all.Count - 1; i >= 0; i--) all[i].Get<NameTag>()?.Show();
    }

    /// <summary>The front one does it.</summary>
    protected override void OnAfterFrame()
    {
        if (Object.Parent is not { Children: var all }) return;
        for (var i = all.Count - 1; i > Object.ChildIndex; i--)
            if (all[i].Get<NameTag>() is { IsRunning: true }) return;
        ShowAll();
    }

    /// <summary>Goes behind all that are nearer. Who is not seen does, too.</summary>
    private void MakeWay()
    {
        var index = Object.ChildIndex;
        while (index > 0 && Object.Parent!.Children[index - 1].Get<NameTag>() is { } under && under.distance < distance - Breath) index--;
        if (index != Object.ChildIndex) Object.ChildIndex = index;
    }

    private void LookRound()
    {
        isBehindThing = content.IsActive && IsBehindThing();
        IsBehindOthers = isBehindThing || content.IsActive && IsHidden();
    }

    private void Show()
    {
        if (!content.IsActive || camera is null) return;
        plate.Alpha = IsBehindOthers || IsNameCovered() || IsTakenForAnothers() ? 0 : 1;
        if (feeling is { Object.IsActive: true }) ShowFeeling(camera, feeling);
    }

    private void ShowFeeling(Camera camera, AlphaGroup feeling)
    {
        var (middle, half) = FindBubble(feeling, 1);
        var small = FindBubble(feeling, SmallFeeling);
        // Half a bubble would look out from behind what stands at the screen's edge, or from behind somebody's name or feeling.
        feeling.Alpha = isBehindThing || IsAtEdge(middle, half) || IsCovered(small.Middle, small.Half) ? 0 : 1;
        var goal = World.Visuals.HasLetters(camera, middle, half) || IsOverOthers(middle, half) ? SmallFeeling : 1;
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

    /// <summary>Whether somebody else's name or feeling is seen in a part of the screen.</summary>
    private bool IsOverOthers(Vector2 middle, Vector2 half)
    {
        var tags = Object.Parent!.Children;
        for (var i = 0; i < tags.Count; i++)
        {
            if (i == Object.ChildIndex || tags[i].Get<NameTag>() is not { content.IsActiveInTree: true } tag) continue;
            if (tag.HasName(middle, half) || tag.IsFelt(middle, half, 1)) return true;
        }
        return false;
    }

    /// <summary>Whether the name would lie under something else, or on a head. Once it does, it takes a little more room.</summary>
    private bool IsNameCovered()
    {
        var own = plate.Get<UIRect>()!.Actual / 2 - (plate.Alpha > 0 ? Margin : default);
        // What stands at the screen's edge has no margins of its own.
        return IsAtEdge(place, own + Margin) || IsCovered(place, own, sparesHeads: true);
    }

    /// <summary>Whether the screen's edge, or what stands there, cuts into a part of the screen.</summary>
    private bool IsAtEdge(Vector2 middle, Vector2 half) =>
        Vector2.Clamp(middle, half, World.Surface.Size - half) != middle || CornerPlace.IsOver(World, middle, half);

    private bool IsHidden()
    {
        var tags = Object.Parent!.Children;
        for (var i = Object.ChildIndex + 1; i < tags.Count; i++)
            if (tags[i].Get<NameTag>() is { content.IsActiveInTree: true } nearer && nearer.IsBefore(head)) return true;
        return false;
    }

    /// <summary>Past a post or a string one still sees somebody.</summary>
    private bool IsBehindThing()
    {
        if (IsOwn || camera?.Sight is not { } sight) return false;
        var (eye, aside) = (camera.Transform.Position, camera.Transform.Right * HeadRadius);
        World.Physics.RaycastAll(eye, face - eye, hits, Vector3.Distance(eye, face), Solid);
        foreach (var hit in hits)
            if (hit.Collider is not CapsuleCharacter && !sight.GoesThrough(hit.Object, hit.Point)
                && sight.Hides(hit.Object, face - aside) && sight.Hides(hit.Object, face + aside))
                return true;
        return false;
    }

    /// <summary>Whether somebody nearer has no name because this head is where it would be.</summary>
    private bool IsTakenForAnothers()
    {
        var tags = Object.Parent!.Children;
        for (var i = Object.ChildIndex + 1; i < tags.Count; i++)
            if (tags[i].Get<NameTag>() is { IsOwn: false, content.IsActiveInTree: true, plate.Alpha: 0 } nearer
                && Maths.Overlap(nearer.place, nearer.plate.Get<UIRect>()!.Actual / 2, head, new Vector2(headRadius)))
                return true;
        return false;
    }

    private bool IsBefore(Vector2 point) =>
        Maths.Overlap(point, default, head, new Vector2(headRadius))
        || Maths.Overlap(point, default, (head + hips) / 2, new Vector2(headRadius / 2, MathF.Abs(head.Y - hips.Y) / 2));

    /// <summary>Whether the name, head or feeling of somebody nearer is in a part of the screen.</summary>
    /// <param name="sparesHeads">The heads of those behind count, too.</param>
    private bool IsCovered(Vector2 middle, Vector2 half, bool sparesHeads = false)
    {
        var tags = Object.Parent!.Children;
        for (var i = sparesHeads ? 0 : Object.ChildIndex + 1; i < tags.Count; i++)
        {
            if (i == Object.ChildIndex || tags[i].Get<NameTag>() is not { content.IsActiveInTree: true } other) continue;
            if (!other.IsBehindOthers && Maths.Overlap(middle, half, other.head, new Vector2(other.headRadius))) return true;
            if (i > Object.ChildIndex && (other.HasName(middle, half) || other.IsFelt(middle, half))) return true;
        }
        return false;
    }

    private bool HasName(Vector2 middle, Vector2 half) =>
        plate.Alpha > 0 && Maths.Overlap(middle, half, place, plate.Get<UIRect>()!.Actual / 2);
}
