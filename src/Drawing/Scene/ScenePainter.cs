using System.Runtime.InteropServices;
using Engine;
using SkiaSharp;

namespace Drawing;

/// <summary>
/// Draws what the cameras of one world see: the shadow map first, then cameras with pictures of their own, then the
/// screen. All of a frame's copies go to the graphics card at once.
/// </summary>
internal sealed unsafe class ScenePainter : IDisposable
{
    /// <summary>Where no camera looks.</summary>
    public static readonly Color Nothing = new(0.11f, 0.133f, 0.204f);

    /// <summary>After so many draw calls the processor's drawing threads begin with them.</summary>
    private const int Together = 35;

    private readonly World world;
    private readonly UiLayer ui;
    private readonly GpuStore store = new();
    private readonly InstanceBuffer instances = new();
    private readonly SolidPrograms programs = new();
    private readonly Shadows shadows = new();
    private readonly List<SceneView> views = [];
    private readonly MeshBuilder joined = new();
    private readonly SkyDrawer sky = new();
    private readonly FlatDrawer flats = new();
    private readonly Dictionary<CameraPicture, PictureBuffer> pictures = [];
    private Daylight light;
    private PictureBuffer? small;

    /// <param name="ui">Shows the cameras' pictures in windows.</param>
    public ScenePainter(World world, UiLayer ui)
    {
        this.world = world;
        this.ui = ui;
        world.Visuals.Drawer = DrawNow;
    }

    /// <summary>Draw calls in the last frame, for whoever looks after their cost.</summary>
    public int DrawCalls { get; private set; }

    /// <summary>The scene, where it is drawn smaller than the window: whoever draws the windows lays it under them.</summary>
    public SKImage? Small { get; private set; }

    public Sharpening Sharpening { get; } = new();

    private QualityLevel Quality => QualityLevel.Of(world.Visuals.Quality);

    /// <summary>Draws the frame into a part of the window, given in pixels from its lower left.</summary>
    public void PaintScreen(int x, int y, int width, int height)
    {
        var visuals = world.Visuals;
        visuals.Settle();
        store.Tend();
        DrawCalls = 0;
        instances.Clear();
        light = Daylight.Of(visuals.Sun);
        shadows.Gather(visuals, visuals.Main, light, Quality, instances);
        for (var i = 0; i < visuals.Cameras.Count; i++) Gather(i, visuals.Cameras[i]);
        instances.Upload();
        DrawShadows();
        for (var i = 0; i < visuals.Cameras.Count; i++)
            if (visuals.Cameras[i].Target is { } target) Draw(views[i], visuals.Cameras[i], target);
        BeginScreen(x, y, width, height);
        for (var i = 0; i < visuals.Cameras.Count; i++)
            if (visuals.Cameras[i].Target is null) Draw(views[i], visuals.Cameras[i]);
        if (world.Time.Frame % 600 == 0) visuals.ForgetEmpty();
    }

    public void Dispose()
    {
        world.Visuals.Drawer = null;
        foreach (var buffer in pictures.Values) buffer.Dispose();
        small?.Dispose();
        foreach (var cell in world.Visuals.Cells) cell.Drawn?.Dispose();
        store.Dispose();
        instances.Dispose();
        shadows.Dispose();
        sky.Dispose();
        flats.Dispose();
    }

    /// <summary>Draws one camera into its picture, in the middle of a frame.</summary>
    private void DrawNow(Camera camera)
    {
        if (camera.Target is not { } target) return;
        light = Daylight.Of(world.Visuals.Sun);
        instances.Clear();
        // The picture has its own place and moment.
        shadows.Forget();
        shadows.Gather(world.Visuals, camera, light, Quality, instances);
        Gather(0, camera);
        instances.Upload();
        DrawShadows();
        shadows.Forget();
        Draw(views[0], camera, target);
    }

    private void BeginScreen(int x, int y, int width, int height)
    {
        var sharpness = Quality.Sharpness < 1 ? Quality.Sharpness * Sharpening.Share : 1;
        var (smallWidth, smallHeight) = ((int)MathF.Ceiling(width * sharpness), (int)MathF.Ceiling(height * sharpness));
        if (small is not null && (sharpness == 1 || (small.Width, small.Height) != (smallWidth, smallHeight)))
        {
            ui.Forget(small.Texture);
            small.Dispose();
            (small, Small) = (null, null);
        }
        if (sharpness < 1)
        {
            small ??= new PictureBuffer(smallWidth, smallHeight);
            Small ??= ui.Share(small.Texture, smallWidth, smallHeight);
            small.Begin();
        }
        else
        {
            Gl.DrawInto(0, x, y, width, height);
        }
        Gl.ClearTo(Nothing);
    }

    private void Gather(int index, Camera camera)
    {
        while (views.Count <= index) views.Add(new SceneView());
        views[index].Gather(world.Visuals, camera, Quality, shadows.Grid, instances);
    }

    private void DrawShadows()
    {
        foreach (var map in shadows.Due)
        {
            map.Begin();
            programs.Begin();
            DrawSolids(map.View, SolidPrograms.Kind.Depth);
            Fences.Finish();
        }
    }

    private void Draw(SceneView view, Camera camera, CameraPicture target)
    {
        if (!pictures.TryGetValue(target, out var buffer))
        {
            pictures[target] = buffer = new PictureBuffer(target.Width, target.Height);
            target.Image = ui.Share(buffer.Texture, buffer.Width, buffer.Height);
            target.Read = () => ui.Read(buffer.Texture);
            target.Freed = () =>
            {
                pictures.Remove(target);
                ui.Forget(buffer.Texture);
                buffer.Dispose();
            };
        }
        buffer.Begin();
        Draw(view, camera);
        Fences.Finish();
    }

    private void Draw(SceneView view, Camera camera)
    {
        var hasSky = camera is { IsOverlay: false, HasSky: true, Background.A: 0 };
        if (camera.IsOverlay || hasSky) Gl.Clear(Gl.DepthBuffer);
        else Gl.ClearTo(camera.Background);
        programs.Begin();
        DrawSolids(view, Quality.Light);
        DrawOutlines(view);
        if (hasSky)
        {
            sky.Draw(view, light, (Quality.Light & SolidPrograms.Kind.Simple) != 0);
            DrawCalls++;
        }
        DrawFlat(view);
        DrawGlass(view);
    }

    private void DrawSolids(SceneView view, SolidPrograms.Kind kind)
    {
        var isDepth = (kind & SolidPrograms.Kind.Depth) != 0;
        foreach (var run in view.Ground) Draw(run, view, kind | (run.Picture is null ? 0 : SolidPrograms.Kind.Picture));
        if (view.Ground.Count > 0) Fences.Keep();
        var next = DrawCalls + Together;
        // One program after the other: changing it costs more than walking the lists twice.
        for (var pass = 0; pass < (isDepth ? 1 : 2); pass++)
        {
            var pictured = pass == 1;
            var more = pictured ? SolidPrograms.Kind.Picture : 0;
            foreach (var (cell, detail, hasFaded, _) in view.Cells)
            {
                if (!isDepth && cell.Key.Picture is not null != pictured) continue;
                var program = programs.Use(kind | more | SurfaceOf(cell.HasSurface), view, light, shadows);
                if (pictured) program.SetTexture("picture", 0, store.Get(cell.Key.Picture));
                program.Set("ownShadow", cell.Key.CastsShadow ? 1f : 0f);
                var shape = (CellMesh)(cell.Drawn ??= new CellMesh(cell, joined));
                if (hasFaded)
                {
                    DrawCalls += shape.DrawWithout(view.Faded);
                    continue;
                }
                foreach (var mesh in shape.Get(detail, view.IsThin))
                {
                    mesh.Draw();
                    DrawCalls++;
                }
                HandOver();
            }
            foreach (var run in view.Solids)
            {
                if (!isDepth && run.Picture is not null != pictured) continue;
                Draw(run, view, kind | more);
                HandOver();
            }
        }

        void HandOver()
        {
            // What others are drawn with is finished in one go.
            if (isDepth || DrawCalls < next) return;
            Fences.Keep();
            next = DrawCalls + Together;
        }
    }

    private void Draw(in SolidRun run, SceneView view, SolidPrograms.Kind kind)
    {
        if (run.IsOpen) kind |= SolidPrograms.Kind.Open;
        var program = programs.Use(kind | SolidPrograms.Kind.Instanced | SurfaceOf(run.Mesh.HasSurface), view, light, shadows);
        if ((kind & SolidPrograms.Kind.Picture) != 0) program.SetTexture("picture", 0, store.Get(run.Picture));
        program.Set("ownShadow", run.CastsShadow ? 1f : 0f);
        if (run.IsMirrored) Gl.CullFace(Gl.Front);
        store.Get(run.Mesh).Draw(instances, run.First, run.Count, run.Part);
        if (run.IsMirrored) Gl.CullFace(Gl.Back);
        DrawCalls++;
    }

    private static SolidPrograms.Kind SurfaceOf(bool hasSurface) => hasSurface ? SolidPrograms.Kind.Surface : 0;

    /// <summary>Draws the inner side of swollen copies, which show only around the edges of the things themselves.</summary>
    private void DrawOutlines(SceneView view)
    {
        if (view.Outlines.Count == 0) return;
        Gl.CullFace(Gl.Front);
        foreach (var run in view.Outlines)
        {
            programs.Use(SolidPrograms.Kind.Instanced | SolidPrograms.Kind.Outline, view, light, shadows);
            store.Get(run.Mesh).Draw(instances, run.First, run.Count);
            DrawCalls++;
        }
        Gl.CullFace(Gl.Back);
    }

    /// <summary>
    /// Each thing by itself, the farthest first: else one would be cut out of another behind it. First comes its shape alone, then its
    /// colours on what is nearest: else it would show its own insides.
    /// </summary>
    private void DrawGlass(SceneView view)
    {
        if (view.Glass.Count == 0) return;
        programs.Begin();
        view.Glass.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
        var glass = CollectionsMarshal.AsSpan(view.Glass);
        for (var count = 0; glass.Length > 0; glass = glass[count..])
        {
            for (count = 1; count < glass.Length && glass[count].Distance == glass[0].Distance;) count++;
            Gl.ColorMask(0, 0, 0, 0);
            foreach (var (_, run) in glass[..count]) Draw(run, view, SolidPrograms.Kind.Depth);
            Gl.ColorMask(1, 1, 1, 1);
            Gl.Enable(Gl.Blend);
            foreach (var (_, run) in glass[..count])
                Draw(run, view, Quality.Light | (run.Picture is null ? 0 : SolidPrograms.Kind.Picture));
            Gl.Disable(Gl.Blend);
        }
    }

    private void DrawFlat(SceneView view)
    {
        if (view.Flat.Runs.Count == 0) return;
        flats.Upload(view.Flat);
        Gl.Enable(Gl.Blend);
        Gl.DepthMask(0);
        var wasSolid = true;
        foreach (var run in view.Flat.Runs)
        {
            if (run.Solid is { } solid)
            {
                if (!wasSolid) Gl.Enable(Gl.FaceCulling);
                programs.Begin();
                var kind = Quality.Light | (run.Picture is null ? 0 : SolidPrograms.Kind.Picture);
                // A see-through thing hides its own far side.
                Gl.DepthMask(1);
                Draw(new SolidRun(solid, run.Picture, false, run.First, run.Count), view, kind);
                Gl.DepthMask(0);
                wasSolid = true;
                continue;
            }
            if (wasSolid)
            {
                Gl.Disable(Gl.FaceCulling);
                flats.Use(view, light);
                wasSolid = false;
            }
            flats.Draw(store.Get(run.Picture), run.First, run.Count);
            DrawCalls++;
        }
        Gl.Enable(Gl.FaceCulling);
        Gl.DepthMask(1);
        Gl.Disable(Gl.Blend);
    }
}
