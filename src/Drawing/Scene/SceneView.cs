using System.Numerics;
using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>The objects to draw for a camera or a shadow map in the current frame.</summary>
internal sealed partial class SceneView
{
    private const float PersonRadius = 1.5f;

    /// <summary>How far outside the camera's view shadows are collected, in units. The camera may turn before the next update.</summary>
    private const float Turn = 2;

    /// <summary>
    /// The visible copies of one mesh, grouped by level of detail, by whether they are mirrored, and by whether they cast a shadow.
    /// </summary>
    private readonly List<Instance>[] kinds = [.. Enumerable.Range(0, 4 * Detail.LevelCount).Select(_ => new List<Instance>())];

    /// <summary>For each list in <see cref="kinds"/>, the effects that none of its copies need.</summary>
    private readonly SolidPrograms.Kind[] without = new SolidPrograms.Kind[4 * Detail.LevelCount];

    private readonly Fades obstacleFades = new();
    private readonly Fades textFades = new();

    public Matrix4x4 Matrix { get; private set; }

    /// <summary>Whether to draw fewer triangles and fewer effects, because the computer has no graphics card.</summary>
    public bool IsReduced { get; private set; }

    public Vector3 Eye { get; private set; }

    /// <summary>The time in seconds, for things that move by themselves, such as leaves and water.</summary>
    public float Time { get; private set; }

    private Camera? screen;
    private Camera? viewCamera;
    private float resolutionScale;
    private CameraObstacles? sight;
    private CameraObstacles? peopleSeen;
    private (Frustum View, Vector3 Way)? lit;

    public NearLamps Lamps { get; } = new();

    /// <summary>The solid objects. All copies with the same mesh and texture are drawn together.</summary>
    public List<SolidRun> Solids { get; } = [];

    public List<SolidRun> Outlines { get; } = [];

    /// <summary>
    /// Areas of the world, each of which is drawn as one mesh. HasFaded is true if some of its models are hidden or transparent.
    /// </summary>
    public List<(StaticCell Cell, int Detail, SolidPrograms.Kind Without, bool HasFaded, float Distance)> Cells { get; } = [];

    /// <summary>Static models that are hidden or transparent, because they block the camera's view.</summary>
    public HashSet<Model> Faded { get; } = [];

    /// <summary>Objects and parts of objects that are partly faded out. They are drawn last.</summary>
    public List<(float Distance, SolidRun Run)> Transparent { get; } = [];

    /// <summary>Sprites, text, lines and particles, which are drawn in order after the solid objects.</summary>
    public QuadList Flat { get; } = new();

    /// <summary>Collects the objects that cast shadows. People who have faded out in front of the camera don't cast any.</summary>
    /// <param name="lightReach">The direction of the light, multiplied by the maximum length of a shadow.</param>
    public void CollectShadowCasters(
        Visuals visuals, in Matrix4x4 matrix, Camera camera, Vector3 lightReach, bool isCoarse, ShadowGrid? shadowGrid,
        InstanceBuffer instances)
    {
        Begin(visuals, matrix, default);
        (IsReduced, shade) = (shadowGrid is not null, shadowGrid);
        peopleSeen = camera.Obstacles;
        if (IsReduced) lit = (new Frustum(camera.View * camera.Projection), lightReach);
        CollectSolids(visuals, LayerMask.All, isCoarse ? 0 : float.MaxValue, true, instances);
    }

    public void CollectObjects(Visuals visuals, Camera camera, QualityLevel quality, ShadowGrid shadowGrid, InstanceBuffer instances)
    {
        Begin(visuals, camera.View * camera.Projection, camera.Transform.Position);
        (IsReduced, shade, hazeStart) = (quality.IsReduced, shadowGrid, visuals.Sun?.Fog.X ?? float.MaxValue);
        (viewCamera, resolutionScale) = (camera, quality.ResolutionScale);
        Lamps.SelectNearest(visuals.Lamps, Eye + camera.Transform.Forward * 8);
        if ((sight = camera.Obstacles) is not null) obstacleFades.Run(visuals.World.Time, Eye);
        if ((screen = camera.Target is null ? camera : null) is not null) textFades.Run(visuals.World.Time, Eye);
        CollectSolids(visuals, camera.Layers, quality.CoarseFrom, false, instances);
        CollectFlatObjects(visuals, camera, instances);
    }

    private void Begin(Visuals visuals, in Matrix4x4 matrix, Vector3 eye)
    {
        Matrix = matrix;
        Eye = eye;
        Time = (float)(visuals.World.Time.Now % ShaderText.Round);
        sight = peopleSeen = null;
        lit = null;
        screen = null;
        Solids.Clear();
        Ground.Clear();
        Outlines.Clear();
        Cells.Clear();
        Faded.Clear();
        Transparent.Clear();
        Flat.Clear();
    }

    private void CollectSolids(Visuals visuals, LayerMask layers, float coarseFrom, bool shadowsOnly, InstanceBuffer instances)
    {
        var frustum = new Frustum(Matrix);
        foreach (var cell in visuals.Cells)
        {
            if (cell.Models.Count == 0 || shadowsOnly && !cell.Key.CastsShadow || !layers.Has(cell.Key.Layer)) continue;
            if (!frustum.IsInView(cell.Center, cell.Radius) || IsShadowOutsideView(cell.Center, cell.Radius)) continue;
            var distance = Vector3.Distance(Eye, cell.Center) - cell.Radius;
            var detail = shadowsOnly
                ? IsReduced ? Detail.ReducedShadowLevel : coarseFrom == 0 ? Detail.ShadowLevel : 0
                : IsReduced ? distance < coarseFrom
                    ? 0 : Detail.GetReducedLevel(viewCamera!, distance, resolutionScale) : Detail.GetLevel(distance, coarseFrom);
            var hasFaded = FindFadedModels(cell, instances);
            Cells.Add((cell, hasFaded ? 0 : detail, FindUnneededEffects(cell.Center, cell.Radius), hasFaded, distance));
            if (shadowsOnly && IsReduced) MarkShadows(cell);
        }
        // Draw near objects first, so that the driver can skip what they hide.
        if (!shadowsOnly) Cells.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        foreach (var group in visuals.Groups)
        {
            var mesh = group.Mesh;
            var size = 0f;
            foreach (var model in group.Models)
            {
                if (shadowsOnly && !model.CastsShadow || !layers.Has(model.Object.Layer)) continue;
                model.GetBounds(mesh, out var center, out var radius);
                if (!frustum.IsInView(center, radius) || IsShadowOutsideView(center, radius)) continue;
                if (peopleSeen is { } line && line.MayNeedFading(center, radius) && line.GetOwnerOpacity(model.Object) <= 0) continue;
                var detail = mesh.Coarse is null ? 0 : GetDetailLevel(mesh, center, radius, coarseFrom, shadowsOnly);
                ref readonly var place = ref model.Transform.Matrix;
                var kind = detail * 4 + (place.GetDeterminant() < 0 ? 1 : 0) + (model.CastsShadow ? 0 : 2);
                if (TryAddFaded(model, center, radius, instances)) continue;
                if (shadowsOnly && IsReduced) shade!.AddShadow(center, radius);
                if (!shadowsOnly && IsReduced && radius > MinTiledRadius
                    && TryAddTiles(model, Detail.SelectMesh(mesh, detail, true), radius, frustum, instances))
                {
                    continue;
                }
                if (kinds[kind].Count == 0) without[kind] = SolidPrograms.Kind.Open | SolidPrograms.Kind.Clear;
                without[kind] &= FindUnneededEffects(center, radius);
                kinds[kind].Add(new Instance(model));
                size = MathF.Max(size, radius);
                if (model.Outline.A <= 0 || shadowsOnly) continue;
                var outline = new Instance(place, model.Outline.Rgba) { Outline = model.OutlineWidth };
                Outlines.Add(new SolidRun(Detail.SelectMesh(mesh, detail, IsReduced), null, (kind & 1) != 0, instances.Add(outline), 1));
            }
            for (var kind = 0; kind < kinds.Length; kind++)
            {
                var copies = kinds[kind];
                if (copies.Count == 0) continue;
                var shown = Detail.SelectMesh(mesh, kind / 4, IsReduced);
                var run = new SolidRun(shown, group.Picture, (kind & 1) != 0, instances.Count, copies.Count, size);
                Solids.Add(run with { CastsShadow = (kind & 2) == 0, UnneededEffects = without[kind] });
                instances.Add(CollectionsMarshal.AsSpan(copies));
                copies.Clear();
            }
        }
        Solids.Sort(CompareDrawOrder);
        Ground.Sort(CompareDrawOrder);
    }

    /// <summary>
    /// Compares the order in which two objects are drawn. Objects with the same shader are drawn together, small ones first.
    /// </summary>
    private static int CompareDrawOrder(SolidRun a, SolidRun b) => (b.UnneededEffects, a.Size).CompareTo((a.UnneededEffects, b.Size));

    /// <summary>Returns whether an object's shadow is outside the camera's view.</summary>
    private bool IsShadowOutsideView(Vector3 center, float radius) =>
        lit is { } seen && !seen.View.IsInView(center, radius + Turn, seen.Way);

    /// <summary>Returns the level of detail for an object that isn't combined with others.</summary>
    private int GetDetailLevel(Mesh mesh, Vector3 center, float radius, float coarseFrom, bool shadowsOnly)
    {
        var distance = Vector3.Distance(Eye, center);
        if (!IsReduced) return distance >= coarseFrom ? 1 : 0;
        if (shadowsOnly) return radius < PersonRadius ? 1 : Detail.ReducedShadowLevel;
        // Show people and small objects in more detail, because players look at them closely. Enlarged copies of a mesh also need more
        // detail.
        var share = (radius < PersonRadius ? 0.5f : 1) * mesh.Radius / radius;
        return distance - radius < coarseFrom ? 0 : Detail.GetReducedLevel(viewCamera!, distance - radius, resolutionScale, share);
    }

    /// <summary>
    /// Finds the models in an area that are hidden or transparent, because they block the camera's view. Returns whether there are any.
    /// </summary>
    private bool FindFadedModels(StaticCell cell, InstanceBuffer instances)
    {
        if (sight is not { } line || !line.MayNeedFading(cell.Center, cell.Radius)) return false;
        var hasFaded = false;
        foreach (var model in cell.Models)
        {
            model.GetBounds(model.Mesh!, out var center, out var radius);
            if (!TryAddFaded(model, center, radius, instances)) continue;
            hasFaded = true;
            Faded.Add(model);
        }
        return hasFaded;
    }

    /// <summary>Adds what is still visible of a model that is fading out. Returns whether the model is fading out.</summary>
    private bool TryAddFaded(Model model, Vector3 center, float radius, InstanceBuffer instances)
    {
        // Fade a sign together with its text. Otherwise, an empty sign would remain.
        if (screen is not null && model.Object.Get<TextInWorld>() is { } text
            && textFades.GetVisibility(text, screen) is < 1 and var written)
        {
            if (written > 0) AddTransparent(model, written, Vector3.Distance(Eye, center), instances);
            return true;
        }
        if (sight is not { } line || !line.MayNeedFading(center, radius)) return false;
        var owned = line.GetOwnerOpacity(model.Object);
        if (owned is null && line.IsFadedInParts(model)) return TryAddFadedParts(line, model, center, radius, instances);
        var share = owned ?? obstacleFades.GetVisibility(line, model);
        if (share >= 1) return false;
        // Give all parts of a person the same distance, so that they are drawn as one object.
        if (share > 0) AddTransparent(model, share, owned is null ? Vector3.Distance(Eye, center) : 0, instances);
        return true;
    }

    private bool TryAddFadedParts(in CameraObstacles obstacles, Model model, Vector3 center, float radius, InstanceBuffer instances)
    {
        var parts = model.Mesh!.Parts;
        Span<float> shares = stackalloc float[parts.Length];
        var least = 1f;
        for (var i = 0; i < parts.Length; i++) least = MathF.Min(least, shares[i] = obstacleFades.GetVisibility(obstacles, model, i));
        if (least >= 1) return false;
        var isMirrored = model.Transform.Matrix.GetDeterminant() < 0;
        var whole = instances.Add(new Instance(model));
        var run = new SolidRun(model.Mesh, model.Picture, isMirrored, whole, 1, radius) { CastsShadow = model.CastsShadow };
        for (var i = 0; i < parts.Length; i++)
        {
            if (shares[i] is > 0 and < 1) AddTransparent(model, shares[i], Vector3.Distance(Eye, center), instances, parts[i].Indices);
            else if (shares[i] > 0)
                Solids.Add(run with { Part = parts[i].Indices });
        }
        return true;
    }

    /// <summary>Adds a model that is partly faded out, or one of its parts.</summary>
    /// <param name="distance">The distance from the camera. Models with the same distance are drawn as one object.</param>
    private void AddTransparent(Model model, float opacity, float distance, InstanceBuffer instances, Range? part = null)
    {
        var isMirrored = model.Transform.Matrix.GetDeterminant() < 0;
        var first = instances.Add(new Instance(model).ReduceOpacity(opacity));
        Transparent.Add((distance, new SolidRun(model.Mesh!, model.Picture, isMirrored, first, 1) { Part = part }));
    }
}
