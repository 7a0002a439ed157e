using System.Numerics;

namespace Engine;

/// <summary>Lists everything in a world that the renderer draws, except the UI.</summary>
public sealed partial class Visuals(World world)
{
    /// <summary>
    /// The size of the square areas in which resting models are joined, in units. Smaller areas make it easier to skip what isn't visible.
    /// </summary>
    private float CellSize => quality == 0 ? 10 : 16;

    private readonly Dictionary<(Mesh, Sprite?), ModelGroup> groupsByKind = [];
    private readonly Dictionary<StaticCell.Place, StaticCell> cellsByPlace = [];
    private readonly List<Sun> suns = [];
    private readonly List<StepSmoothing> smoothed = [];
    private int quality = 3;

    public World World => world;

    /// <summary>The graphics quality, from 0 for machines without a graphics card to 5.</summary>
    public int Quality
    {
        get => quality;
        set => quality = Math.Clamp(value, 0, 5);
    }

    /// <summary>Immediately draws what a camera sees. It is null if the game has no window.</summary>
    public Action<Camera>? DrawCamera { get; set; }

    /// <summary>
    /// Returns whether UI covers part of the screen, given its centre and half its size. Text in the world is faded out there.
    /// </summary>
    public Func<Vector2, Vector2, bool>? IsCovered { get; set; }

    /// <summary>The sunlight of the scene. If there are several suns, it is the one that was enabled last.</summary>
    public Sun? Sun => suns.Count > 0 ? suns[^1] : null;

    /// <summary>The camera through which the player sees the world, or null if there is none.</summary>
    public Camera? MainCamera
    {
        get
        {
            foreach (var camera in Cameras)
                if (camera is { IsMain: true, Target: null }) return camera;
            return null;
        }
    }

    /// <summary>The enabled cameras, sorted by <see cref="Camera.Depth"/>.</summary>
    internal List<Camera> Cameras { get; } = [];

    internal List<ModelGroup> Groups { get; } = [];

    internal List<Model> Blended { get; } = [];

    internal List<StaticCell> Cells { get; } = [];

    internal List<FlatVisual> Flat { get; } = [];

    internal List<Lamp> Lamps { get; } = [];

    /// <summary>The models whose <see cref="Model.InViewChanged"/> event has subscribers.</summary>
    internal List<Model> Watched { get; } = [];

    /// <summary>Returns whether text would be visible in a part of the screen.</summary>
    /// <param name="halfSize">Half the width and height of this part.</param>
    public bool IsTextVisible(Camera camera, Vector2 center, Vector2 halfSize)
    {
        foreach (var flat in Flat)
        {
            if (flat is not TextInWorld text || !camera.Layers.Has(text.Object.Layer) || text.GetScreenArea(camera) is not { } seen)
                continue;
            if (Maths.DoOverlap(center, halfSize, seen.Middle, seen.Half)) return true;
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

    /// <summary>
    /// Joins models that have stood still for a while with their neighbours, so that they are drawn faster. Each frame handles only one
    /// area.
    /// </summary>
    internal void JoinRestingModels()
    {
        StaticCell? cell = null;
        var now = world.Time.Frame;
        var size = CellSize;
        foreach (var group in Groups)
        {
            for (var i = group.Models.Count - 1; i >= 0; i--)
            {
                var model = group.Models[i];
                if (model.StillFromFrame > now || !model.CanBeJoined) continue;
                // Never join people and signs, because each of them must be able to fade out on its own.
                if (model.Object.GetAbove<CapsuleCharacter>() is not null || model.Object.Get<TextInWorld>() is not null)
                {
                    model.StillFromFrame = int.MaxValue;
                    continue;
                }
                model.GetBounds(group.Mesh, out var center, out var radius);
                // Don't join large models. Otherwise, their small neighbours would be drawn even when they are out of view.
                if (radius > size / 2) continue;
                var place = new StaticCell.Place(
                    (int)MathF.Floor(center.X / size), (int)MathF.Floor(center.Z / size), size, model.Object.Layer, group.Picture,
                    model.CastsShadow);
                cell ??= GetOrCreateCell(place);
                if (cell.Key != place) continue;
                group.Remove(model);
                cell.Add(model);
            }
        }
        cell?.UpdateBounds();
    }

    /// <summary>Removes groups and areas that no longer contain any models.</summary>
    internal void RemoveEmptyGroups()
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

    /// <summary>Moves all objects with <see cref="StepSmoothing"/> back to their real positions.</summary>
    internal void RestoreRealPoses()
    {
        foreach (var smoothing in smoothed) smoothing.RestoreRealPose();
    }

    /// <summary>Moves all objects with <see cref="StepSmoothing"/> to the positions where they are drawn.</summary>
    internal void ShowSmoothPoses()
    {
        var share = world.Time.StepProgress;
        foreach (var smoothing in smoothed) smoothing.ShowSmoothPose(share);
    }

    /// <summary>Updates particles and trails, and notifies models that have come into view or left it.</summary>
    internal void Run()
    {
        var delta = world.Time.Delta;
        // Loop backwards, because an effect that ends may disable itself and others.
        for (var i = Flat.Count - 1; i >= 0; i--)
            if (i < Flat.Count) Flat[i].Run(delta);
        SortCameras();
        if (Watched.Count > 0) NotifyViewChanges();
    }

    private StaticCell GetOrCreateCell(StaticCell.Place place)
    {
        if (cellsByPlace.TryGetValue(place, out var cell)) return cell;
        cellsByPlace[place] = cell = new StaticCell(place);
        Cells.Add(cell);
        return cell;
    }

    private void NotifyViewChanges()
    {
        Span<Frustum> views = stackalloc Frustum[Cameras.Count];
        for (var i = 0; i < views.Length; i++) views[i] = new Frustum(Cameras[i].View * Cameras[i].Projection);
        // Loop backwards, because event handlers may disable models.
        for (var i = Watched.Count - 1; i >= 0; i--)
        {
            if (i >= Watched.Count || Watched[i] is not { Mesh: { } mesh } model) continue;
            model.GetBounds(mesh, out var center, out var radius);
            var isSeen = false;
            for (var view = 0; view < views.Length && !isSeen; view++)
                isSeen = Cameras[view].Layers.Has(model.Object.Layer) && views[view].IsInView(center, radius);
            model.SetInView(isSeen);
        }
    }

    /// <summary>Sorts the cameras again, because their depths may have changed.</summary>
    private void SortCameras()
    {
        for (var i = 1; i < Cameras.Count; i++)
            for (var at = i; at > 0 && Cameras[at - 1].Depth > Cameras[at].Depth; at--)
                (Cameras[at - 1], Cameras[at]) = (Cameras[at], Cameras[at - 1]);
    }
}
