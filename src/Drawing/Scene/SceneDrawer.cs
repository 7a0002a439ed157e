/*
 * Renders the world for each camera that has no target of its own. Draw refreshes the shadow map
 * when it is due, then DrawCamera paints the sky, lets Gather sort visible models into solid,
 * outlined and transparent ones, and draws them in that order. The shadow pass and the camera
 * passes share the same batches, so each must draw what it gathered before the next begins. Which
 * models were seen is collected across the cameras and written back at the end.
 */
using System.Numerics;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Draws a world as its cameras see it.</summary>
public sealed unsafe class SceneDrawer
{
    private const int ShadowSlot = 7;
    private const int Front = 0;
    private const int Back = 1;

    private readonly World world;
    private readonly Quality quality;
    private readonly Batches batches = new();
    private readonly Batches outlines = new();
    private readonly SceneShader lit;
    private readonly SceneShader shadowing;
    private readonly ShadowMap? shadows;
    private readonly List<(float Distance, Model Model)> clear = [];
    private readonly Plane[] planes = new Plane[5];
    /// <summary>
    /// Runs parallel to the world's models by index; it may be longer than their number.
    /// </summary>
    private bool[] seen = [];
    /// <summary>
    /// Advances once per non-overlay camera drawn while there is a shadow map, so it counts camera
    /// passes.
    /// </summary>
    private int frame;

    public SceneDrawer(World world, int level)
    {
        this.world = world;
        quality = Quality.At(level);
        lit = SceneShader.Lit(quality.ShadowSize > 0 ? quality.Softness : 0);
        shadowing = SceneShader.Shadow();
        if (quality.ShadowSize > 0) shadows = new ShadowMap(quality.ShadowSize);
    }

    /// <summary>For the line of figures on the screen.</summary>
    public int DrawnModels { get; private set; }

    /// <summary>
    /// Adds up over the cameras of one Draw; the shadow pass is left out because it doesn't go
    /// through DrawBatches.
    /// </summary>
    public int DrawCalls { get; private set; }

    /// <summary>Draws every camera that shows on the screen into a rectangle of the window, in pixels from the upper left.</summary>
    public void Draw(int x, int y, int width, int height, int windowHeight)
    {
        var visuals = world.Visuals;
        // The spare room avoids a new array each time a few models are added.
        if (seen.Length < visuals.Count) seen = new bool[visuals.Count * 2];
        Array.Clear(seen);
        DrawnModels = DrawCalls = 0;
        foreach (var camera in visuals.Cameras)
        {
            if (camera.Target is not null) continue;
            // With ShadowEvery at 4, passes 0, 4, 8 and so on refresh the map, and those between
            // reuse it.
            if (!camera.IsOverlay && shadows is not null && frame++ % quality.ShadowEvery == 0) FillShadows(camera);
            Rlgl.DisableFramebuffer();
            // GL counts from the lower edge: in a window 720 high, a rectangle at y 100 with
            // height 200 starts at 420.
            Rlgl.Viewport(x, windowHeight - y - height, width, height);
            DrawCamera(camera);
        }
        Rlgl.Viewport(0, 0, Rlgl.GetFramebufferWidth(), windowHeight);
        var models = visuals.Models;
        // Written only after the last camera, so a model counts as seen if at least one of them
        // gathered it.
        for (var i = 0; i < models.Length; i++) models[i].IsSeen = seen[i];
    }

    /// <summary>
    /// The last sun in the list wins; null if there is none.
    /// </summary>
    private Sun? Sun => world.Visuals.Suns is [.., var last] ? last : null;

    private void DrawCamera(Camera camera)
    {
        // Flushes what raylib still has queued, before the state changes below could affect it.
        Rlgl.DrawRenderBatchActive();
        var matrix = camera.View * camera.Projection;
        if (!camera.IsOverlay) DrawSky(camera);
        Gather(camera, matrix);

        Rlgl.EnableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableBackfaceCulling();
        // The world is left-handed, so what GL takes for the front of a triangle is its back.
        Rlgl.SetCullFace(Front);
        Rlgl.EnableShader(lit.Id);
        lit.Set("camera", matrix);
        lit.Set("sun", shadows?.Matrix ?? Matrix4x4.Identity);
        lit.Set("eye", camera.Transform.Position);
        // Light comes from the direction opposite to the sun's forward; without a sun it comes
        // from straight above.
        lit.Set(Sun, Sun is { } sun ? -sun.Transform.Forward : Vector3.UnitY);
        lit.Set("plain", 0f);
        lit.Set("inflate", 0f);
        if (shadows is not null)
        {
            Rlgl.ActiveTextureSlot(ShadowSlot);
            Rlgl.EnableTexture(shadows.Depth);
            lit.Set("shadows", ShadowSlot);
        }
        DrawBatches(batches);

        // The copies are drawn with the opposite faces culled, so only their far sides show, as a
        // rim around the solid model. Both uniforms are reset because transparent models use the
        // same shader next.
        if (outlines.Calls > 0)
        {
            Rlgl.SetCullFace(Back);
            lit.Set("plain", 1f);
            lit.Set("inflate", 0.04f);
            DrawBatches(outlines);
            lit.Set("plain", 0f);
            lit.Set("inflate", 0f);
            Rlgl.SetCullFace(Front);
        }

        if (clear.Count > 0)
        {
            // Blending depends on order, so the farthest comes first, and each model is drawn by
            // itself to keep that order. Depth is still tested against solid models but not
            // written, so transparent ones don't cut holes into each other.
            clear.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
            Rlgl.EnableColorBlend();
            Rlgl.SetBlendMode(BlendMode.Alpha);
            Rlgl.DisableDepthMask();
            foreach (var (_, model) in clear)
            {
                batches.Add(model.Mesh!, new Instance(model));
                DrawBatches(batches);
            }
            Rlgl.EnableDepthMask();
            clear.Clear();
        }

        // Puts back the state that raylib's own 2D drawing expects.
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableShader();
        Rlgl.SetCullFace(Back);
        Rlgl.DisableDepthTest();
    }

    private void DrawBatches(Batches some)
    {
        DrawCalls += some.Calls;
        some.Draw();
        DrawnModels += some.Instances;
    }

    /// <summary>Finds what the camera sees.</summary>
    private void Gather(Camera camera, in Matrix4x4 matrix)
    {
        FindPlanes(matrix);
        var visuals = world.Visuals;
        var spheres = visuals.Spheres;
        var models = visuals.Models;
        var eye = camera.Transform.Position;
        // Spheres and models share their indices, so the cheap sphere test can run before the
        // model is touched.
        for (var i = 0; i < spheres.Length; i++)
        {
            if (!IsInView(spheres[i])) continue;
            var model = models[i];
            if (model.Mesh is not { } mesh || !camera.Layers.Has(model.Object.Layer)) continue;
            seen[i] = true;
            // FillShadows uses the same limit, so a model drawn as transparent casts no shadow. It
            // gets no outline either.
            if (model.Color.A < 0.99f)
            {
                clear.Add((Vector3.DistanceSquared(eye, new Vector3(spheres[i].X, spheres[i].Y, spheres[i].Z)), model));
                continue;
            }
            batches.Add(mesh, new Instance(model));
            if (model.Outline.A > 0) outlines.Add(mesh, new Instance(model.Transform.Matrix, model.Outline.Vector, default));
        }
        // Particles are filtered by layer only, not by the view.
        foreach (var particles in visuals.Particles)
            if (camera.Layers.Has(particles.Object.Layer)) Gather(particles);
    }

    private void Gather(Particles particles)
    {
        if (particles.Mesh is not { } mesh) return;
        foreach (ref readonly var one in particles.Flying)
        {
            // Runs from 0 to 1 over a particle's life: at age 1 of 4, a size going from 2 to 6 is
            // 3.
            var share = one.Age / one.Life;
            var size = particles.Size.X + (particles.Size.Y - particles.Size.X) * share;
            var color = Color.Lerp(particles.StartColor, particles.EndColor, share);
            // Vectors multiply from the left, so scale and turn come before the move and leave the
            // position untouched.
            var place = Matrix4x4.CreateScale(size) * Matrix4x4.CreateFromYawPitchRoll(one.Turn, one.Turn * 0.7f, 0) * Matrix4x4.CreateTranslation(one.Position);
            batches.Add(mesh, new Instance(place, color.Vector, color.Vector with { W = particles.Glow }));
        }
    }

    /// <summary>
    /// Needs a shadow map, which Draw checks first. Models are chosen by the light's sphere and not
    /// by the camera's view, because something outside the picture can still cast a shadow into it.
    /// </summary>
    private void FillShadows(Camera camera)
    {
        if (Sun is not { HasShadows: true } sun) return;
        shadows!.Aim(camera.Transform.Position, camera.Transform.Forward, sun.Transform.Rotation);
        var visuals = world.Visuals;
        var spheres = visuals.Spheres;
        var models = visuals.Models;
        var lightBall = shadows.Sphere;
        for (var i = 0; i < spheres.Length; i++)
        {
            // Two balls touch if their centres are no farther apart than both radii together: 20
            // and 2 give 22, compared as 484 to avoid a square root.
            var reach = lightBall.W + spheres[i].W;
            if (Vector3.DistanceSquared(new Vector3(lightBall.X, lightBall.Y, lightBall.Z), new Vector3(spheres[i].X, spheres[i].Y, spheres[i].Z)) > reach * reach) continue;
            var model = models[i];
            if (model is { Mesh: { } mesh, CastsShadow: true, Color.A: >= 0.99f }) batches.Add(mesh, new Instance(model));
        }
        Rlgl.DrawRenderBatchActive();
        shadows.Begin();
        Rlgl.EnableDepthTest();
        Rlgl.EnableBackfaceCulling();
        Rlgl.SetCullFace(Front);
        Rlgl.EnableShader(shadowing.Id);
        shadowing.Set("camera", shadows.Matrix);
        shadowing.Set("inflate", 0f);
        batches.Draw();
        Rlgl.DisableShader();
        Rlgl.SetCullFace(Back);
        Rlgl.DisableFramebuffer();
    }

    /// <summary>Fills the background, lighter toward the horizon.</summary>
    private void DrawSky(Camera camera)
    {
        // A background with any opacity fills the sky evenly; otherwise the sun's colours apply,
        // or blue and white without a sun.
        var top = camera.Background.A > 0 ? camera.Background : Sun?.SkyTop ?? new Color(0.47f, 0.71f, 0.98f);
        var bottom = camera.Background.A > 0 ? camera.Background : Sun?.Horizon ?? Color.White;
        Rlgl.DisableDepthTest();
        Rlgl.DisableBackfaceCulling();
        // With both matrices at identity, the corners below are screen positions from -1 to 1.
        Rlgl.MatrixMode(MatrixMode.Projection);
        Rlgl.PushMatrix();
        Rlgl.LoadIdentity();
        Rlgl.MatrixMode(MatrixMode.ModelView);
        Rlgl.PushMatrix();
        Rlgl.LoadIdentity();
        // Looking down raises the horizon: a forward Y of -0.3 puts it at about 0.65. At 1, the
        // upper band has no height and the bottom colour fills everything.
        var horizon = Math.Clamp(MathF.Sin(camera.Transform.Forward.Y) * -2.2f, -1f, 1f);
        Rlgl.Begin(DrawMode.Quads);
        Band(1, horizon, top, bottom);
        Band(horizon, -1, bottom, bottom);
        Rlgl.End();
        // Must come before the matrices are restored, since queued corners are drawn with the
        // matrices current at the flush.
        Rlgl.DrawRenderBatchActive();
        Rlgl.MatrixMode(MatrixMode.Projection);
        Rlgl.PopMatrix();
        Rlgl.MatrixMode(MatrixMode.ModelView);
        Rlgl.PopMatrix();

        static void Band(float from, float to, Color upper, Color lower)
        {
            Corner(-1, from, upper);
            Corner(-1, to, lower);
            Corner(1, to, lower);
            Corner(1, from, upper);
        }

        static void Corner(float x, float y, Color color)
        {
            Rlgl.Color4f(color.R, color.G, color.B, 1);
            Rlgl.Vertex2f(x, y);
        }
    }

    /// <summary>The sides of the view, looking inward; the far one is left to the fog.</summary>
    private void FindPlanes(in Matrix4x4 m)
    {
        // These are the matrix columns, so each gives one clip coordinate of a point. A point is
        // inside the left edge when w + x is at least 0, and likewise for the others.
        var x = new Vector4(m.M11, m.M21, m.M31, m.M41);
        var y = new Vector4(m.M12, m.M22, m.M32, m.M42);
        var z = new Vector4(m.M13, m.M23, m.M33, m.M43);
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        planes[0] = Plane.Normalize(new Plane(w + x));
        planes[1] = Plane.Normalize(new Plane(w - x));
        planes[2] = Plane.Normalize(new Plane(w + y));
        planes[3] = Plane.Normalize(new Plane(w - y));
        planes[4] = Plane.Normalize(new Plane(w + z));
    }

    /// <summary>
    /// Relies on normalized planes, whose distances are in world units like the radius. A ball of
    /// radius 2 stays at distance -1.5 and is dropped at -2.5. Near a corner, one slightly outside
    /// may pass, which costs only a needless draw.
    /// </summary>
    private bool IsInView(Vector4 sphere)
    {
        var middle = new Vector3(sphere.X, sphere.Y, sphere.Z);
        foreach (ref readonly var plane in planes.AsSpan())
            if (Plane.DotCoordinate(plane, middle) < -sphere.W) return false;
        return true;
    }
}
