using System.Numerics;

namespace Engine;

/// <summary>All that can be seen in one world but its windows. Whoever draws walks these lists; without a window nobody does.</summary>
public sealed partial class Visuals(World world)
{
    /// <summary>The size of a plot. Where every triangle counts, small ones tell better what is far away, and what nobody sees.</summary>
    private float CellSize => quality == 0 ? 10 : 16;

    private readonly Dictionary<(Mesh, Sprite?), ModelGroup> groupsByKind = [];
    private readonly Dictionary<StaticCell.Place, StaticCell> cellsByPlace = [];
    private readonly List<Sun> suns = [];
    private readonly List<StepSmoothing> smoothed = [];
    private int quality = 3;

    public World World => world;

    /// <summary>From 0 for machines without a GPU to 5.</summary>
    public int Quality
    {
        get => quality;
        set => quality = Math.Clamp(value, 0, 5);
    }

    /// <summary>Draws one camera into its target at once; none without a window.</summary>
    public Action<Camera>? Drawer { get; set; }

    /// <summary>
    /// Whether something to read or to press lies over a part of the screen, given by its middle and the way from there to its corner.
    /// Letters in the world make way for it.
    /// </summary>
    public Func<Vector2, Vector2, bool>? IsCovered { get; set; }

    /// <summary>The scene's light: the one that was switched on last.</summary>
    public Sun? Sun => suns.Count > 0 ? suns[^1] : null;

    /// <summary>The camera that shows the world; none when no scene has one.</summary>
    public Camera? Main
    {
        get
        {
            foreach (var camera in Cameras)
                if (camera is { IsMain: true, Target: null }) return camera;
            return null;
        }
    }

    /// <summary>The running cameras, lowest depth first.</summary>
    internal List<Camera> Cameras { get; } = [];

    internal List<ModelGroup> Groups { get; } = [];

    internal List<Model> Blended { get; } = [];

    internal List<StaticCell> Cells { get; } = [];

    internal List<FlatVisual> Flat { get; } = [];

    internal List<Lamp> Lamps { get; } = [];

    /// <summary>The models whose coming into view somebody waits for.</summary>
    internal List<Model> Watched { get; } = [];

    /// <summary>Whether letters in the world are seen in a part of the screen.</summary>
    /// <param name="half">From its middle to its corner.</param>
    public bool HasLetters(Camera camera, Vector2 middle, Vector2 half)
    {
        foreach (var flat in Flat)
        {
            if (flat is not TextInWorld text || !camera.Layers.Has(text.Object.Layer) || text.SeenBy(camera) is not { } seen) continue;
            if (Maths.Overlap(middle, half, seen.Middle, seen.Half)) return true;
        }
        return false;
    }

    internal void Add(Camera camera)
    {
        Cameras.Add(camera);
        SortCameras();
    }

    internal void Remove(Camera camera) => Cameras.Remove(camera);

    internal void Add(Sun sun) => suns.Add(sun);

    internal void Remove(Sun sun) => suns.Remove(sun);

    internal void Add(StepSmoothing smoothing) => smoothed.Add(smoothing);

    internal void Remove(StepSmoothing smoothing) => smoothed.Remove(smoothing);

    internal void Add(Model model)
    {
        if (model.Mesh is not { } mesh) return;
        if (model.IsBlended)
        {
            model.GroupIndex = Blended.Count;
            Blended.Add(model);
            return;
        }
        if (!groupsByKind.TryGetValue((mesh, model.Picture), out var group))
        {
            groupsByKind[(mesh, model.Picture)] = group = new ModelGroup(mesh, model.Picture);
            Groups.Add(group);
        }
        group.Add(model);
    }

    internal void Remove(Model model)
    {
        if (model.Cell is { } cell)
        {
            cell.Remove(model);
        }
        else if (model.Group is { } group)
        {
            group.Remove(model);
        }
        else if (model.GroupIndex < Blended.Count && Blended[model.GroupIndex] == model)
        {
            var last = Blended[^1];
            Blended[model.GroupIndex] = last;
            last.GroupIndex = model.GroupIndex;
            Blended.RemoveAt(Blended.Count - 1);
        }
    }

    /// <summary>Joins models that have stood still for a while with their neighbours, one plot in each frame.</summary>
    internal void Settle()
    {
        StaticCell? cell = null;
        var now = world.Time.Frame;
        var size = CellSize;
        foreach (var group in Groups)
        {
            for (var i = group.Models.Count - 1; i >= 0; i--)
            {
                var model = group.Models[i];
                if (model.StillFrom > now || !model.CanSettle) continue;
                // People fade as a whole, also those who only move their heads, and so do signs: asked once until they move.
                if (model.Object.GetAbove<CapsuleCharacter>() is not null || model.Object.Get<TextInWorld>() is not null)
                {
                    model.StillFrom = int.MaxValue;
                    continue;
                }
                model.GetBounds(group.Mesh, out var center, out var radius);
                // What is larger than a plot would draw its neighbours into every view.
                if (radius > size / 2) continue;
                var place = new StaticCell.Place(
                    (int)MathF.Floor(center.X / size), (int)MathF.Floor(center.Z / size), size, model.Object.Layer, group.Picture,
                    model.CastsShadow);
                cell ??= CellAt(place);
                if (cell.Key != place) continue;
                group.Remove(model);
                cell.Add(model);
            }
        }
        cell?.Measure();
    }

    /// <summary>Forgets kinds and plots that have no models left.</summary>
    internal void ForgetEmpty()
    {
        for (var i = Groups.Count - 1; i >= 0; i--)
        {
            var group = Groups[i];
            if (group.Models.Count > 0) continue;
            groupsByKind.Remove((group.Mesh, group.Picture));
            Groups.RemoveAt(i);
        }
        for (var i = Cells.Count - 1; i >= 0; i--)
        {
            var cell = Cells[i];
            if (cell.Models.Count > 0) continue;
            cell.Drawn?.Dispose();
            cellsByPlace.Remove(cell.Key);
            Cells.RemoveAt(i);
        }
    }

    /// <summary>Gives what moves in steps its true pose back, before the steps run.</summary>
    internal void LeaveDrawnPoses()
    {
        foreach (var smoothing in smoothed) smoothing.LeaveDrawnPose();
    }

    /// <summary>Shows what moves in steps between its last two poses, for all that follows it and for drawing.</summary>
    internal void TakeDrawnPoses()
    {
        var share = world.Time.BetweenSteps;
        foreach (var smoothing in smoothed) smoothing.TakeDrawnPose(share);
    }

    /// <summary>Moves particles and trails on, and tells models that came into view.</summary>
    internal void Run()
    {
        var delta = world.Time.Delta;
        // One that is done may switch itself off.
        for (var i = Flat.Count - 1; i >= 0; i--) Flat[i].Run(delta);
        SortCameras();
        if (Watched.Count > 0) TellSeen();
    }

    private StaticCell CellAt(StaticCell.Place place)
    {
        if (cellsByPlace.TryGetValue(place, out var cell)) return cell;
        cellsByPlace[place] = cell = new StaticCell(place);
        Cells.Add(cell);
        return cell;
    }

    private void TellSeen()
    {
        Span<Frustum> views = stackalloc Frustum[Cameras.Count];
        for (var i = 0; i < views.Length; i++) views[i] = new Frustum(Cameras[i].View * Cameras[i].Projection);
        // A listener may switch models off.
        for (var i = Watched.Count - 1; i >= 0; i--)
        {
            if (i >= Watched.Count || Watched[i] is not { Mesh: { } mesh } model) continue;
            model.GetBounds(mesh, out var center, out var radius);
            var isSeen = false;
            for (var view = 0; view < views.Length && !isSeen; view++)
                isSeen = Cameras[view].Layers.Has(model.Object.Layer) && views[view].Sees(center, radius);
            model.TellSeen(isSeen);
        }
    }

    /// <summary>Depths may change while cameras run; the list is short and mostly in order.</summary>
    private void SortCameras()
    {
        for (var i = 1; i < Cameras.Count; i++)
            for (var at = i; at > 0 && Cameras[at - 1].Depth > Cameras[at].Depth; at--)
                (Cameras[at - 1], Cameras[at]) = (Cameras[at], Cameras[at - 1]);
    }
}
