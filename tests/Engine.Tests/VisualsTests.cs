/*
 * Tests what ends up on the screen: how a camera maps points between world and window, how the
 * window's size sets the drawing area, and how models, moving objects, names, particles and trails
 * are shown. Scene objects are created without naming a world, so a TestWorld is opened before
 * them and disposed at the end. Some tests let that world run frames, while others call Run on a
 * single effect with a chosen time step. The results are then read from values such as ToScreen,
 * Bounds or Count.
 */
using System.Numerics;

namespace Engine.Tests;

public class VisualsTests
{
    [Theory]
    [InlineData(0)]
    [InlineData(5)]
    public void Ray_through_a_screen_point_hits_what_is_visible_there(float halfHeight)
    {
        using var test = new TestWorld();
        var camera = new SceneObject("camera").Add<Camera>();
        camera.HalfHeight = halfHeight;
        // Move, turn and scale the camera, so that the conversions are checked with all three in
        // play.
        camera.Transform.Position = new Vector3(3, 2, -4);
        camera.Transform.LocalAngles = new Vector3(20, 330, 0);
        camera.Transform.LocalScale = new Vector3(2);
        var point = new Vector3(1, 0.5f, 3);
        var seen = camera.ToScreen(point);
        var (origin, direction) = camera.GetRayThrough(new Vector2(seen.X, seen.Y));
        // The length of the cross product is the point's distance from the ray's line, times the
        // length of the direction. Near zero, the line passes through the point, wherever on it
        // the ray begins.
        Assert.True(Vector3.Cross(direction, point - origin).Length() < 0.01f);
        // ToScreen returns the depth as Z, and ToWorld needs it to find the way back to the same
        // point.
        Assert.True(Vector3.Distance(point, camera.ToWorld(new Vector2(seen.X, seen.Y), seen.Z)) < 0.01f);
        // Screen coordinates grow to the right and upwards, so a step along both camera axes has
        // to increase X and Y.
        var beside = camera.ToScreen(point + camera.Transform.Right + camera.Transform.Up);
        Assert.True(beside.X > seen.X && beside.Y > seen.Y);
        Assert.True(camera.IsInView(point));
        var behind = camera.Transform.Position - camera.Transform.Forward;
        Assert.False(camera.IsInView(behind) || camera.IsPointInFront(behind));
    }

    /// <summary>In a wide window, the board is turned on its side.</summary>
    [Theory]
    [InlineData(0, 720, 1280)]
    [InlineData(0, 1280, 720)]
    [InlineData(0, 1024, 768)]
    [InlineData(9, 720, 1280)]
    [InlineData(9, 2560, 1080)]
    public void Board_is_shown_as_large_as_the_window_allows(float distance, int width, int height)
    {
        using var test = new TestWorld();
        test.World.Surface.IsPortrait = true;
        var camera = new SceneObject("camera").Add<Camera>();
        // A distance of 0 is tested with a HalfHeight above zero and a distance of 9 with a
        // HalfHeight of zero, so both ways to fit the board are covered.
        camera.HalfHeight = distance > 0 ? 0 : 1;
        var view = camera.Object.Add<BoardView>();
        (view.Area, view.Distance, view.LiesDown, view.WideStep) = (new Vector2(4, 8), distance, true, new Vector3(0, 1, 0));
        test.World.Surface.Resize(width, height);
        test.RunFrames();

        var isWide = width > height;
        // In a wide window, the middle of the view is one unit higher, which is the WideStep set
        // above.
        var middle = new Vector3(0, isWide ? 1 : 0, 9);
        // The area is 4 wide and 8 high, so this corner is 2 to the left of the middle and 4 above
        // it.
        var upperLeft = Share(middle + new Vector3(-2, 4, 0));
        // The larger share is 1 if the corner touches an edge of the window. Less would waste
        // space, and more would cut the board off.
        Assert.Equal(1, MathF.Max(MathF.Abs(upperLeft.X), MathF.Abs(upperLeft.Y)), 3);
        // A quarter turn clockwise brings the upper left corner to the upper right, so X is
        // positive in wide windows and negative in others.
        Assert.True(upperLeft.Y > 0 && upperLeft.X > 0 == isWide);
        // A click on a point of the board has to hit what is visible there.
        var (origin, way) = camera.GetRayThrough(Flat(camera.ToScreen(middle + new Vector3(1, 2, 0))));
        // Follow the ray to the board's depth, Z = 9. From Z = 0 with way.Z = 0.5, for example,
        // that takes 18 times the direction.
        Assert.True(Vector3.Distance(middle + new Vector3(1, 2, 0), origin + way * (9 - origin.Z) / way.Z) < 0.01f);
        // A camera that looks at the board from an angle isn't rotated to fit the window.
        camera.Transform.LocalAngles = new Vector3(40, 0, 0);
        test.RunFrames();
        Assert.Equal(0, camera.Roll);

        // Turns a screen position into a share from -1 to 1, with 0 in the middle. Three quarters
        // of the width gives 0.5.
        Vector2 Share(Vector3 point) => Flat(camera.ToScreen(point)) / test.World.Surface.Size * 2 - Vector2.One;
        static Vector2 Flat(Vector3 point) => new(point.X, point.Y);
    }

    /// <summary>
    /// Height is in units, and Height times PixelsPerUnit gives pixels: 1440 * 0.5 = 720. Twice the
    /// window height makes a unit 1.41 times as large (0.5 to 0.707), so 1.41 times as many units
    /// fit. In the narrow window, 3413 * 0.417 is about 1420 of 1440 pixels, so the drawing area
    /// may be smaller than the window.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 1, 1440, 0.5)]
    [InlineData(2560, 1440, 1, 2036, 0.707)]
    [InlineData(2560, 1440, 2, 1440, 1)]
    [InlineData(800, 1440, 1, 3413, 0.417)]
    public void Content_grows_more_slowly_than_the_window(int width, int height, float textScale, float expectedHeight, float pixelsPerUnit)
    {
        using var test = new TestWorld();
        test.World.Surface.Resize(width, height, textScale);
        Assert.Equal(expectedHeight, test.World.Surface.Height);
        Assert.Equal(pixelsPerUnit, test.World.Surface.PixelsPerUnit, 3);
    }

    [Fact]
    public void Drawing_area_covers_only_whole_pixels_at_any_window_size()
    {
        using var test = new TestWorld();
        var surface = test.World.Surface;
        // Widths run from 300 to 3093 and heights from 900 down to 501, with portrait and
        // landscape taking turns.
        for (var i = 0; i < 400; i++)
        {
            surface.IsPortrait = i % 2 == 0;
            surface.Resize(300 + i * 7, 900 - i);
            foreach (var edge in new[] { surface.Corner, surface.Pixels })
                Assert.Equal(edge, new Vector2(MathF.Round(edge.X), MathF.Round(edge.Y)));
            // Rounding to whole pixels must not push the far corner out of the window either.
            var right = surface.Corner + surface.Pixels;
            Assert.True(surface.Corner is { X: >= 0, Y: >= 0 } && right.X <= 300 + i * 7 && right.Y <= 900 - i);
        }
    }

    [Fact]
    public void Model_reports_when_it_enters_and_leaves_the_view()
    {
        using var test = new TestWorld();
        var camera = new SceneObject("camera").Add<Camera>();
        var model = new SceneObject("model").Add<Model>();
        model.Mesh = Solids.Ball();
        model.Transform.Position = new Vector3(0, 0, 5);
        var changes = new List<bool>();
        // Subscribe before the first frame, so that the first entry into the view is recorded too.
        model.InViewChanged += changes.Add;
        test.RunFrames(2);
        camera.Transform.LocalAngles = new Vector3(0, 180, 0);
        test.RunFrames(2);
        camera.Transform.LocalAngles = default;
        test.RunFrames();
        // No frame runs after this, so switching the model off has to report the change at once.
        // Comparing the whole list also shows that frames without a change report nothing.
        model.Object.IsActive = false;
        Assert.Equal([true, false, true, false], changes);
    }

    /// <summary>Only the drawn position is smoothed, not the one that physics uses.</summary>
    [Fact]
    public void Object_that_moves_in_steps_is_drawn_smoothly()
    {
        using var test = new TestWorld();
        var thing = new SceneObject("boat");
        thing.Add<StepSmoothing>();
        var mover = thing.Add<StepMover>();
        var drawn = new List<float>();
        for (var i = 0; i < 40; i++)
        {
            test.RunFrames(1, 0.005);
            drawn.Add(thing.Transform.Position.X);
        }
        // A step moves the object by 0.1. At about 0.025 per frame of 0.005 seconds, it is spread
        // over four frames. Unsmoothed, the differences would be 0 or 0.1. The first frames are
        // left out.
        for (var i = 10; i < drawn.Count; i++) Assert.InRange(drawn[i] - drawn[i - 1], 0.02f, 0.03f);
        Assert.Equal(mover.StepCount * 0.1f, mover.LastX, 3);
        mover.JumpTo = 100;
        test.RunFrames(1, 0.02);
        // A jump must not be smoothed, or the object would be drawn somewhere on the way. The
        // upper limit leaves room for one more step of 0.1.
        Assert.InRange(thing.Transform.Position.X, 100, 100.11f);
    }

    [Fact]
    public void Long_name_does_not_exceed_its_maximum_width()
    {
        using var test = new TestWorld();
        var name = new SceneObject("name").Add<TextInWorld>();
        (name.Size, name.Widest) = (0.7f, 4.3f);
        name.Text = "小星星";
        Assert.InRange(name.Bounds.Radius, 2, 2.8f);
        name.Text = "一只特别爱吃鱼的大橘猫";
        // The lower limit matters as well: a long name has to use the width it may have, not
        // shrink further.
        Assert.InRange(name.Bounds.Radius, 4.3f, 4.4f);
    }

    [Fact]
    public void Particles_spread_equally_far_at_any_frame_rate()
    {
        // Both runs cover the same half second, once in 2 steps and once in 30, and may differ by
        // a tenth.
        Assert.InRange(SpreadIn(2) / SpreadIn(30), 0.9f, 1.1f);

        static float SpreadIn(int frames)
        {
            using var test = new TestWorld();
            var burst = new SceneObject("burst").Add<Particles>();
            (burst.Rate, burst.Burst, burst.Duration, burst.Life) = (0, 5, 0.01f, new Vector2(9));
            (burst.Speed, burst.Drag, burst.Pull) = (new Vector2(4), 4, Vector3.Zero);
            burst.Play();
            // This is longer than the Duration of 0.01, so the burst is over before the measured
            // time starts. A Life of 9 keeps the particles until the end.
            burst.Run(0.02f);
            for (var i = 0; i < frames; i++) burst.Run(0.5f / frames);
            // Take off the particle's own size, so that the distance travelled is left.
            return burst.Bounds.Radius - burst.Size.Y;
        }
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(50, false)]
    public void Trail_ends_when_its_object_jumps_to_another_place(float distance, bool hasTrail)
    {
        using var test = new TestWorld();
        var trail = new SceneObject("runner").Add<Trail>();
        // Run once at the starting place, so that the trail has a point from which the move can be
        // drawn or cut.
        trail.Run(0.1f);
        trail.Transform.Position = new Vector3(distance, 0, 0);
        trail.Run(0.1f);
        Assert.Equal(hasTrail, trail.Bounds.Radius > trail.StartWidth);
    }

    [Fact]
    public void Effect_ends_when_the_last_particle_of_its_children_is_gone()
    {
        using var test = new TestWorld();
        var effect = new SceneObject("effect").Add<Particles>();
        var child = new SceneObject("child");
        child.SetParent(effect.Object);
        var sparks = child.Add<Particles>();
        foreach (var one in new[] { effect, sparks }) (one.Rate, one.Burst, one.Duration, one.PlaysOnEnable) = (0, 5, 0.1f, false);
        (effect.Life, sparks.Life, sparks.AtEnd) = (new Vector2(0.2f), new Vector2(0.5f), EffectEnd.Destroy);
        // Switching off and on enables the effect again, which must not start it while
        // PlaysOnEnable is false.
        effect.Object.IsActive = false;
        effect.Object.IsActive = true;
        Assert.False(effect.IsPlaying);
        effect.Play();
        test.RunFrames();
        // Play was called on the parent alone, yet the child has sent out its burst too.
        Assert.Equal((5, 5), (effect.Count, sparks.Count));
        test.RunFrames(20);
        // The parent's own particles lived 0.2 seconds and are gone, but the child's live 0.5
        // seconds and keep the parent playing.
        Assert.Equal((0, 5, true), (effect.Count, sparks.Count, effect.IsPlaying));
        test.RunFrames(20);
        Assert.False(effect.IsPlaying);
        // The child's AtEnd destroys its own object, while the parent stays and can be played
        // again below.
        Assert.False(child.IsAlive());
        effect.IsLooping = true;
        effect.Play();
        // This is longer than the 41 frames after which the effect had ended without looping.
        test.RunFrames(60);
        Assert.True(effect.IsPlaying);
        effect.Stop(clearParticles: true);
        Assert.Equal((0, false), (effect.Count, effect.IsPlaying));
    }

    [Fact]
    public void Object_with_several_effects_can_be_switched_off_when_one_of_them_ends()
    {
        using var test = new TestWorld();
        var effects = new SceneObject("effects");
        effects.Add<Particles>();
        var last = effects.Add<Particles>();
        (last.Duration, last.Life, last.AtEnd) = (0.1f, new Vector2(0.1f), EffectEnd.SwitchOff);
        // Nothing calls Play, so the effects have to start by themselves. The second one then
        // switches off the object they share, during a frame.
        test.RunFrames(30);
        Assert.False(effects.IsActive);
    }
}
