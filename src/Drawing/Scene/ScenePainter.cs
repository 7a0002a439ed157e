/*
 * Turns what a world's cameras see into draw calls, once per frame through PaintScreen or at once
 * for one camera through the world's DrawCamera hook. Both paths keep the same order: read the sun
 * and quality, collect runs into scene views while filling one shared instance buffer, upload that
 * buffer, and only then draw. Shadow maps are drawn before the cameras, whose programs are given
 * them. Within a camera, solids come first, then outlines, sky, flat objects and partly faded
 * ones.
 */
using System.Runtime.InteropServices;
using Engine;
using SkiaSharp;

namespace Drawing;

/// <summary>
/// Draws what a world's cameras see: first the shadow maps, then the cameras that draw into textures, and then the screen.
/// </summary>
internal sealed unsafe partial class ScenePainter : IDisposable
{
    /// <summary>The colour of areas that no camera shows.</summary>
    public static readonly Color Nothing = new(0.11f, 0.133f, 0.204f);

    private readonly World world;
    private readonly UiLayer ui;
    private readonly bool hasDepth;
    private readonly GpuCache store = new();
    /// <summary>
    /// Runs in the views refer to copies by their index in this buffer, so clearing it makes all
    /// runs collected earlier unusable until they are collected again.
    /// </summary>
    private readonly InstanceBuffer instances = new();
    private readonly SolidPrograms programs = new();
    private readonly Shadows shadows = new();
    /// <summary>
    /// Reused from frame to frame. In PaintScreen, the index of a view equals the index of its
    /// camera.
    /// </summary>
    private readonly List<SceneView> views = [];
    private readonly MeshBuilder meshBuilder = new();
    private readonly SkyDrawer sky = new();
    private readonly FlatDrawer flatDrawer = new();
    /// <summary>
    /// Buffers are created when a target is first drawn and stay here until its FreeMemory is
    /// called or the painter is disposed.
    /// </summary>
    private readonly Dictionary<CameraPicture, PictureBuffer> pictures = [];
    private readonly Underlay underlay = new();
    private Daylight light;
    private QualityLevel quality = QualityLevel.FromNumber(0);

    /// <summary>The buffer for the scene, or null if the scene is drawn directly into the window.</summary>
    private PictureBuffer? own;

    /// <param name="ui">The UI, which can show what a camera has drawn into a texture.</param>
    /// <param name="hasDepth">Whether the window has a depth buffer.</param>
    public ScenePainter(World world, UiLayer ui, bool hasDepth)
    {
        this.hasDepth = hasDepth;
        this.world = world;
        this.ui = ui;
        // Lets the world request a camera's picture between frames. Dispose removes the hook
        // again.
        world.Visuals.DrawCamera = DrawCameraNow;
    }

    /// <summary>The number of draw calls in the last frame, for measuring performance.</summary>
    public int DrawCalls { get; private set; }

    /// <summary>
    /// Its factor affects the picture only without a graphics card, where Begin passes it to the
    /// quality level.
    /// </summary>
    public AdaptiveResolution Resolution { get; } = new();

    /// <summary>Draws the frame into a part of the window. The position is in pixels from the window's lower left corner.</summary>
    public void PaintScreen(int x, int y, int width, int height)
    {
        var visuals = world.Visuals;
        visuals.JoinRestingModels();
        store.DeleteUnusedRegularly();
        // DrawCameraNow adds to this count too, so its calls since the last frame are dropped
        // here.
        DrawCalls = 0;
        instances.Clear();
        Begin();
        shadows.UpdateMaps(visuals, visuals.MainCamera, light, quality, instances);
        for (var i = 0; i < visuals.Cameras.Count; i++) CollectObjects(i, visuals.Cameras[i]);
        // One upload serves the shadow maps and all cameras, so everything must be collected
        // before this point.
        instances.Upload();
        DrawShadows();
        // Cameras with a target come before the screen, so that objects on the screen can show
        // this frame's pictures.
        for (var i = 0; i < visuals.Cameras.Count; i++)
            if (visuals.Cameras[i].Target is { } target) Draw(views[i], visuals.Cameras[i], target);
        BeginScreen(x, y, width, height);
        for (var i = 0; i < visuals.Cameras.Count; i++)
            if (visuals.Cameras[i].Target is null) DrawView(views[i], visuals.Cameras[i]);
        if (own is not null)
        {
            Gl.PrepareDrawing(0, x, y, width, height);
            underlay.Draw(own.Texture);
        }
        // Runs on frames 0, 600, 1200 and so on, after drawing has finished with the groups.
        if (world.Time.Frame % 600 == 0) visuals.RemoveEmptyGroups();
    }

    public void Dispose()
    {
        world.Visuals.DrawCamera = null;
        foreach (var buffer in pictures.Values) buffer.Dispose();
        own?.Dispose();
        underlay.Dispose();
        // DrawSolids creates these meshes and keeps them on the world's cells, so they must be
        // released from there.
        foreach (var cell in world.Visuals.Cells) cell.Drawn?.Dispose();
        store.Dispose();
        instances.Dispose();
        shadows.Dispose();
        sky.Dispose();
        flatDrawer.Dispose();
    }

    private void Begin()
    {
        light = Daylight.FromSun(world.Visuals.Sun);
        quality = QualityLevel.FromNumber(world.Visuals.Quality);
        if (GraphicsCard.IsMissing) quality = quality.WithoutGraphicsCard(Resolution.Factor);
    }

    /// <summary>Draws a camera's picture into its texture immediately, without waiting for the next frame.</summary>
    private void DrawCameraNow(Camera camera)
    {
        if (camera.Target is not { } target) return;
        Begin();
        instances.Clear();
        // Draw the shadow maps again, because they still belong to another camera.
        shadows.Invalidate();
        shadows.UpdateMaps(world.Visuals, camera, light, quality, instances);
        // Overwrites the view of the first camera. This does no harm to the next frame, because
        // PaintScreen collects all views again.
        CollectObjects(0, camera);
        instances.Upload();
        DrawShadows();
        // The maps now fit this camera, so the next frame has to draw them again for the main
        // camera.
        shadows.Invalidate();
        Draw(views[0], camera, target);
    }

    private void BeginScreen(int x, int y, int width, int height)
    {
        var needsBuffer = quality.ResolutionScale < 1 || !hasDepth;
        // Rounds up, so a width of 1001 at a scale of 0.5 gives 501 pixels.
        var size = (Width: (int)MathF.Ceiling(width * quality.ResolutionScale),
            Height: (int)MathF.Ceiling(height * quality.ResolutionScale));
        // PaintScreen takes a buffer that isn't null as a sign to copy it into the window, so one
        // that is no longer needed must be removed, not just ignored.
        if (own is not null && (!needsBuffer || (own.Width, own.Height) != size))
        {
            own.Dispose();
            own = null;
        }
        if (needsBuffer)
        {
            own ??= new PictureBuffer(size.Width, size.Height);
            own.Begin();
        }
        else
        {
            Gl.PrepareDrawing(0, x, y, width, height);
        }
        Gl.ClearTo(Nothing);
    }

    private void CollectObjects(int viewIndex, Camera camera)
    {
        while (views.Count <= viewIndex) views.Add(new SceneView());
        views[viewIndex].CollectObjects(world.Visuals, camera, quality, shadows.Grid, instances);
    }

    private void DrawShadows()
    {
        foreach (var map in shadows.OutdatedMaps)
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
            // The size is read only here. A target that changes size keeps its old buffer until
            // FreeMemory removes the entry.
            pictures[target] = buffer = new PictureBuffer(target.Width, target.Height);
            target.Image = ui.ShareTexture(buffer.Texture, buffer.Width, buffer.Height);
            target.ReadPixels = () => ui.CopyPixels(buffer.Texture);
            target.FreeMemory = () =>
            {
                // Without the entry, the next drawing of this target creates a new buffer and new
                // callbacks.
                pictures.Remove(target);
                ui.ReleaseTexture(buffer.Texture);
                buffer.Dispose();
            };
        }
        buffer.Begin();
        DrawView(view, camera);
        Fences.Finish();
    }

    private void DrawView(SceneView view, Camera camera)
    {
        // The sky needs a background with an alpha of 0. An overlay never has one, because it
        // keeps the colours already drawn and clears only the depth, so that it appears on top.
        var hasSky = camera is { IsOverlay: false, HasSky: true, Background.A: 0 };
        if (camera.IsOverlay || hasSky) Gl.Clear(Gl.DepthBuffer);
        else Gl.ClearTo(camera.Background);
        programs.Begin();
        DrawSolids(view, quality.Light);
        DrawOutlines(view);
        if (hasSky)
        {
            sky.Draw(view, light, quality.LightsOnlyVertices);
            DrawCalls++;
        }
        DrawFlatObjects(view);
        DrawTransparent(view);
    }

    private void DrawFlatObjects(SceneView view)
    {
        if (view.Flat.Runs.Count == 0) return;
        flatDrawer.Upload(view.Flat);
        Gl.Enable(Gl.Blend);
        Gl.DepthMask(0);
        // Tracks whether face culling is on. It starts as true because culling is on when this
        // method is called, and it avoids switching state between runs of the same sort.
        var wasSolid = true;
        foreach (var run in view.Flat.Runs)
        {
            if (run.Solid is { } solid)
            {
                if (!wasSolid) Gl.Enable(Gl.FaceCulling);
                programs.Begin();
                var kind = quality.Light | (run.Picture is null ? 0 : SolidPrograms.Kind.Picture);
                // Store the depth of transparent objects too, so that their front hides their back.
                Gl.DepthMask(1);
                // For a run with a mesh, First is an index into the instance buffer. For other
                // runs, it refers to the data uploaded to the flat drawer.
                Draw(new SolidRun(solid, run.Picture, false, run.First, run.Count), view, kind);
                Gl.DepthMask(0);
                wasSolid = true;
                continue;
            }
            if (wasSolid)
            {
                Gl.Disable(Gl.FaceCulling);
                // Needed again after each solid run, because that run has switched to another
                // program.
                flatDrawer.SetView(view, light);
                wasSolid = false;
            }
            flatDrawer.Draw(store.GetOrUpload(run.Picture), run.First, run.Count);
            DrawCalls++;
        }
        // Restores the state that DrawTransparent and the next camera expect, whichever sort of
        // run came last.
        Gl.Enable(Gl.FaceCulling);
        Gl.DepthMask(1);
        Gl.Disable(Gl.Blend);
    }
}
