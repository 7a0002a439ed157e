namespace Client;

/// <summary>The name above a character's head. It disappears if it would cover another name, a head or a control.</summary>
[RunsAt(RunsAtAttribute.AfterCamera + 1)]
public sealed class NameTag : Component
{
    /// <summary>Tolerance in units for comparing distances to the camera, because characters always move a little.</summary>
    private const float DistanceTolerance = 0.2f;

    /// <summary>The scale of the bubble with a character's feeling if there isn't enough space for its full size.</summary>
    private const float SmallFeelingScale = 0.5f;
    private const float FeelingScaleTime = 0.3f;

    /// <summary>Distance in units from the name tag's usual position down to the character's hips.</summary>
    private const float HipsDistance = 1.2f;

    /// <summary>The empty edge of a name tag, which may overlap other tags.</summary>
    private static readonly Vector2 Margin = new(20, 8);

    private static readonly LayerMask SolidLayers = LayerMask.FromNames("Ignore Raycast").Invert();

    public SceneObject content;

    public AlphaGroup plate;

    /// <summary>The bubble above the name that shows how the character feels.</summary>
    public AlphaGroup? feeling;

    /// <summary>Distance in units from the name tag's usual position down to the centre of the head.</summary>
    public float Head = 0.5f;
    public float HeadRadius = 0.35f;

    /// <summary>Whether a nearer character or an object hides this character's head.</summary>
    public bool IsBehindOthers { get; private set; }

    /// <summary>Whether the tag belongs to the local player.</summary>
    [NotASetting]
    public bool IsOwn { get; set; }

    private readonly List<Hit> hits = [];
    private Camera? camera;
    private Vector3 face;
    private bool isBehindObject;
    private float distance;

    // Where the name, the head and the hips appear on the screen.
    private Vector2 place;
    private Vector2 head;
    private float headRadius;
    private Vector2 hips;

    /// <summary>Moves the tag to a point above a character's head.</summary>
    /// <param name="extraHeight">Units by which to raise the tag, so that the names of two characters who stand close together don't
    /// overlap.</param>
    public void MoveAboveHead(Camera camera, Vector3 point, bool isVisible, float extraHeight = 0)
    {
        this.camera = camera;
        distance = Vector3.Distance(point, camera.Transform.Position);
        content.IsActive = isVisible;
        if (!isVisible) return;
        UIUtils.MoveToScenePoint(this, camera, point + Vector3.UnitY * extraHeight);
        if (plate.Get<UIRect>() is { } rect) place = rect.ToSurface(rect.Corner + rect.Actual / 2);
        face = point - Vector3.UnitY * Head;
        head = OnScreen(face);
        headRadius = Vector2.Distance(OnScreen(point), head) * HeadRadius / Head;
        hips = OnScreen(point - Vector3.UnitY * HipsDistance);

        Vector2 OnScreen(Vector3 spot)
        {
            var seen = camera.ToScreen(spot);
            return new Vector2(seen.X, seen.Y);
        }
    }

    /// <summary>Returns whether the bubble with the character's feeling is visible in an area of the screen.</summary>
    /// <param name="halfSize">Half the size of the area.</param>
    /// <param name="scale">The scale to assume for the bubble.</param>
    public bool IsFeelingVisibleIn(Vector2 middle, Vector2 halfSize, float scale = SmallFeelingScale)
    {
        if (feeling is not { Object.IsActiveInTree: true, Alpha: > 0 }) return false;
        var bubble = GetBubbleArea(feeling, scale);
        return Maths.DoOverlap(middle, halfSize, bubble.Middle, bubble.Half);
    }

    /// <summary>Decides which parts of all name tags are visible. Call it after all tags have moved to their current positions.</summary>
    public void UpdateAllTags()
    {
        if (Object.Parent is not { Children: var all }) return;
        for (var i = 1; i < all.Count; i++) all[i].Get<NameTag>()?.SortByDistance();
        for (var i = 0; i < all.Count; i++) all[i].Get<NameTag>()?.UpdateIsBehindOthers();
        for (var i = all.Count - 1; i >= 0; i--) all[i].Get<NameTag>()?.Show();
    }

    /// <summary>The frontmost tag updates all tags, so that this happens only once per frame.</summary>
    protected override void OnAfterFrame()
    {
        if (Object.Parent is not { Children: var all }) return;
        for (var i = all.Count - 1; i > Object.ChildIndex; i--)
            if (all[i].Get<NameTag>() is { IsRunning: true }) return;
        UpdateAllTags();
    }

    /// <summary>Moves the tag behind the tags of nearer characters.</summary>
    private void SortByDistance()
    {
        var index = Object.ChildIndex;
        while (index > 0 && Object.Parent!.Children[index - 1].Get<NameTag>() is { } under && under.distance < distance - DistanceTolerance)
            index--;
        if (index != Object.ChildIndex) Object.ChildIndex = index;
    }

    private void UpdateIsBehindOthers()
    {
        isBehindObject = content.IsActive && IsBehindObject();
        IsBehindOthers = isBehindObject || content.IsActive && IsBehindCharacter();
    }

    private void Show()
    {
        if (!content.IsActive || camera is null) return;
        plate.Alpha = IsBehindOthers || IsNameCovered() || IsNameAmbiguous() ? 0 : 1;
        if (feeling is { Object.IsActive: true }) ShowFeeling(camera, feeling);
    }

    private void ShowFeeling(Camera camera, AlphaGroup feeling)
    {
        var (middle, half) = GetBubbleArea(feeling, 1);
        var small = GetBubbleArea(feeling, SmallFeelingScale);
        // Hide a bubble that would be partly covered, because players couldn't recognise the feeling.
        feeling.Alpha = isBehindObject || IsAtEdge(middle, half) || IsCovered(small.Middle, small.Half) ? 0 : 1;
        var goal = World.Visuals.IsTextVisible(camera, middle, half) || AreOtherTagsVisibleIn(middle, half) ? SmallFeelingScale : 1;
        var size = feeling.Transform.LocalScale.X;
        var step = World.Time.Delta / FeelingScaleTime;
        feeling.Transform.LocalScale = new Vector3(Math.Clamp(goal, size - step, size + step));
    }

    /// <summary>Returns the centre of a feeling's bubble on the screen at a given scale, and half its size.</summary>
    private static (Vector2 Middle, Vector2 Half) GetBubbleArea(AlphaGroup feeling, float scale)
    {
        var rect = feeling.Get<UIRect>()!;
        var half = rect.Actual / 2 * scale;
        return (rect.ToSurface(default) + half with { X = 0 }, half);
    }

    /// <summary>Returns whether another character's name or feeling is visible in an area of the screen.</summary>
    private bool AreOtherTagsVisibleIn(Vector2 middle, Vector2 halfSize)
    {
        var tags = Object.Parent!.Children;
        for (var i = 0; i < tags.Count; i++)
        {
            if (i == Object.ChildIndex || tags[i].Get<NameTag>() is not { content.IsActiveInTree: true } tag) continue;
            if (tag.IsNameVisibleIn(middle, halfSize) || tag.IsFeelingVisibleIn(middle, halfSize, 1)) return true;
        }
        return false;
    }

    /// <summary>
    /// Returns whether the name would be covered, or would cover a head. A hidden name needs more space to reappear, so that it doesn't
    /// flicker.
    /// </summary>
    private bool IsNameCovered()
    {
        var own = plate.Get<UIRect>()!.Actual / 2 - (plate.Alpha > 0 ? Margin : default);
        // Controls at the screen's edge have no margins, so keep the name away from them.
        return IsAtEdge(place, own + Margin) || IsCovered(place, own, includeAllHeads: true);
    }

    /// <summary>Returns whether an area is cut off by the screen's edge, or covered by a control there.</summary>
    private bool IsAtEdge(Vector2 middle, Vector2 halfSize) =>
        Vector2.Clamp(middle, halfSize, World.Surface.Size - halfSize) != middle || CornerPlace.IsCovered(World, middle, halfSize);

    private bool IsBehindCharacter()
    {
        var tags = Object.Parent!.Children;
        for (var i = Object.ChildIndex + 1; i < tags.Count; i++)
            if (tags[i].Get<NameTag>() is { content.IsActiveInTree: true } nearer && nearer.DoesBodyCover(head)) return true;
        return false;
    }

    /// <summary>Returns whether an object hides the character's face. Narrow objects, such as posts, don't count.</summary>
    private bool IsBehindObject()
    {
        if (IsOwn || camera?.Obstacles is not { } sight) return false;
        var (eye, aside) = (camera.Transform.Position, camera.Transform.Right * HeadRadius);
        World.Physics.RaycastAll(eye, face - eye, hits, Vector3.Distance(eye, face), SolidLayers);
        foreach (var hit in hits)
            if (hit.Collider is not CapsuleCharacter && !sight.LetsClickThrough(hit.Object, hit.Point)
                && sight.IsPointHiddenBy(hit.Object, face - aside) && sight.IsPointHiddenBy(hit.Object, face + aside))
                return true;
        return false;
    }

    /// <summary>Returns whether the name could be mistaken for that of a nearer character, whose own name is hidden.</summary>
    private bool IsNameAmbiguous()
    {
        var tags = Object.Parent!.Children;
        for (var i = Object.ChildIndex + 1; i < tags.Count; i++)
            if (tags[i].Get<NameTag>() is { IsOwn: false, content.IsActiveInTree: true, plate.Alpha: 0 } nearer
                && Maths.DoOverlap(nearer.place, nearer.plate.Get<UIRect>()!.Actual / 2, head, new Vector2(headRadius)))
                return true;
        return false;
    }

    private bool DoesBodyCover(Vector2 screenPoint) =>
        Maths.DoOverlap(screenPoint, default, head, new Vector2(headRadius))
        || Maths.DoOverlap(screenPoint, default, (head + hips) / 2, new Vector2(headRadius / 2, MathF.Abs(head.Y - hips.Y) / 2));

    /// <summary>Returns whether an area of the screen contains a nearer character's name, head or feeling.</summary>
    /// <param name="includeAllHeads">Whether the heads of characters farther away count, too.</param>
    private bool IsCovered(Vector2 middle, Vector2 half, bool includeAllHeads = false)
    {
        var tags = Object.Parent!.Children;
        for (var i = includeAllHeads ? 0 : Object.ChildIndex + 1; i < tags.Count; i++)
        {
            if (i == Object.ChildIndex || tags[i].Get<NameTag>() is not { content.IsActiveInTree: true } other) continue;
            if (!other.IsBehindOthers && Maths.DoOverlap(middle, half, other.head, new Vector2(other.headRadius))) return true;
            if (i > Object.ChildIndex && (other.IsNameVisibleIn(middle, half) || other.IsFeelingVisibleIn(middle, half))) return true;
        }
        return false;
    }

    private bool IsNameVisibleIn(Vector2 middle, Vector2 halfSize) =>
        plate.Alpha > 0 && Maths.DoOverlap(middle, halfSize, place, plate.Get<UIRect>()!.Actual / 2);
}
