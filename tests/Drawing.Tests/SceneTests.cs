/*
 * Places coloured boxes, balls and other models in a TestWindow, runs frames and checks the
 * resulting picture, often at the pixel where a certain scene point appears. The camera starts at
 * the origin and looks along positive z, so a larger z is farther away. The number of frames
 * matters: after a few, models are still drawn one by one and fading may be under way, while 100
 * are enough for motionless models to be merged. GetColorAt converts scene points with the
 * camera's present position, so it must be called before the camera moves on.
 */
using System.Numerics;
using Engine;
using SkiaSharp;

namespace Drawing.Tests;

/// <summary>
/// Tests how the 3D scene looks in a window. These tests don't run in parallel, because all windows share one graphics context.
/// </summary>
[Collection("window")]
public class SceneTests
{
    /// <summary>
    /// The tests share these meshes. Size, place and colour belong to the models that AddModel
    /// creates from them.
    /// </summary>
    private static readonly Mesh Ball = Solids.Ball();
    private static readonly Mesh Box = Solids.Box();

    [WindowFact]
    public void Objects_appear_in_the_right_place_and_near_ones_hide_far_ones()
    {
        using var window = new TestWindow();
        TestWindow.AddModel(Ball, TestWindow.Red, new Vector3(2, 1, 8));
        // Both balls lie in the same direction, since 2/8 = 3/12 and 1/8 = 1.5/12, so the near red
        // one must cover the middle of the green one.
        TestWindow.AddModel(Ball, TestWindow.Green, new Vector3(3, 1.5f, 12), 3);
        // This one is behind the camera and must not show up in the middle of the picture.
        TestWindow.AddModel(Ball, TestWindow.Green, new Vector3(0, 0, -5), 3);
        using var picture = window.RunFrames();
        Assert.Equal("red", GetColorNameAt(picture, window, new Vector3(2, 1, 8)));
        // The line of sight to this point passes about 0.6 from the red ball's centre at depth 8,
        // so it misses that ball and meets the larger green one.
        Assert.Equal("green", GetColorNameAt(picture, window, new Vector3(2.2f, 1.9f, 12)));
        Assert.Equal("black", GetColorNameAt(picture, window, new Vector3(0, 0, 5)));
    }

    /// <summary>Some quality levels draw straight into the window, which needs a depth buffer for this.</summary>
    [WindowFact]
    public void Scene_is_still_drawn_correctly_when_the_quality_changes()
    {
        // The window is created at a low and at a high level, because what it is created with must
        // also serve the levels chosen later.
        foreach (var first in new[] { 0, 3 })
        {
            using var window = new TestWindow(first);
            TestWindow.AddModel(Ball, TestWindow.Red, new Vector3(0, 0, 8));
            TestWindow.AddModel(Ball, TestWindow.Green, new Vector3(1, 0, 12), 4);
            // The first step keeps the level as a baseline. The others go up and down and return
            // to 0 twice.
            foreach (var quality in new[] { first, 1, 0, 3, 0 })
            {
                window.World.Visuals.Quality = quality;
                using var picture = window.RunFrames();
                Assert.Equal("red", GetColorNameAt(picture, window, new Vector3(0, 0, 8)));
                Assert.Equal("green", GetColorNameAt(picture, window, new Vector3(2, 0, 12)));
                // Here the line of sight passes beside both balls, so leftovers of an earlier
                // picture would show.
                Assert.Equal("black", GetColorNameAt(picture, window, new Vector3(-3, 0, 8)));
            }
        }
    }

    [WindowFact]
    public void Object_fades_out_when_it_hides_the_followed_character()
    {
        foreach (var quality in new[] { 0, 3 })
        {
            using var window = new TestWindow(quality);
            var followed = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -0.8f, 8), 2);
            // The front of this box is at z = 3.5 and covers the green one completely in the
            // middle of the picture.
            TestWindow.AddModel(Box, TestWindow.Red, new Vector3(0, 0, 5), 3);
            using var hidden = window.RunFrames();
            Assert.Equal("red", GetColorNameAt(hidden, window, new Vector3(0, 0, 3.5f)));
            window.Camera.Subject = followed;
            using var seen = window.RunFrames();
            Assert.Equal("green", GetColorNameAt(seen, window, new Vector3(0, 0, 3.5f)));
            // The whole object has to fade out. Otherwise, parts of it would still cover the character's face.
            Assert.InRange(GetColorAt(seen, window, new Vector3(1.4f, 0, 3.5f)).Red, 0, 5);
            // The object must reappear when the camera stops following the character.
            window.Camera.Subject = null;
            // Fading takes several frames, so give the box plenty of time to return.
            using var back = window.RunFrames(100);
            Assert.Equal("red", GetColorNameAt(back, window, new Vector3(0, 0, 3.5f)));
            // Lift the character out of hiding before following them, so that the box is still
            // solid. When they come back down, fading starts, and seven frames later the box must
            // be partly transparent, with a red between 90 and 200.
            followed.Transform.Position += new Vector3(0, 9, 0);
            window.Camera.Subject = followed;
            window.RunFrames().Dispose();
            followed.Transform.Position -= new Vector3(0, 9, 0);
            using var going = window.RunFrames(7);
            Assert.InRange(GetColorAt(going, window, new Vector3(1.4f, 0, 3.5f)).Red, 90, 200);
        }
    }

    [WindowFact]
    public void Sign_fades_out_together_with_its_text_when_the_UI_covers_it()
    {
        using var window = new TestWindow();
        TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, 0, 12), 9);
        var board = TestWindow.AddModel(Box, TestWindow.Red, new Vector3(0, 0, 5), 2);
        board.Add<TextInWorld>().Text = "园";
        // The covered point starts far outside the picture. The function below reads this variable
        // anew at each call, so changing it in the loop moves the covered place.
        var covered = new Vector2(9999);
        // The sign counts as covered when the point lies inside the rectangle given by its middle
        // and half its size. The pattern "is var way" matches any value and just names the
        // distance.
        window.World.Visuals.IsCovered = (middle, half) => Vector2.Abs(middle - covered) is var way && way.X < half.X && way.Y < half.Y;
        // An offset of 9999 puts the covered point far beside the sign, and 0 puts it on the
        // sign's middle. The third step checks that the sign returns.
        foreach (var (place, name) in new[] { (9999f, "red"), (0, "green"), (9999, "red") })
        {
            var seen = window.Camera.ToScreen(board.Transform.Position);
            covered = new Vector2(seen.X + place, seen.Y);
            // Run long enough for motionless objects to be merged into larger meshes.
            using var picture = window.RunFrames(100);
            // The point is near a corner of the sign's front, which reaches from -1 to 1. Behind
            // it stands the large green box, which shows when the sign has faded out.
            Assert.Equal(name, GetColorNameAt(picture, window, new Vector3(0.9f, 0.9f, 4)));
        }
    }

    [WindowFact]
    public void Object_fades_out_only_when_it_hides_the_followed_character_and_does_not_carry_them()
    {
        // Each row gives the shapes of one single object, a point on it and whether red must still
        // be seen there. The first two rows check the same point at x = 3, which doesn't hide the
        // character: it fades along with the small object, but stays once a box at z = 30 makes
        // the object very large.
        foreach (var (solids, at, isSeen) in new (string, Vector3, bool)[]
        {
            ("<box at='0 0 5' size='3'/><box at='3 0 5'/>", new Vector3(3, 0, 4.5f), false),
            // A very large object, such as a house, fades out only where it hides the character.
            ("<box at='0 0 5' size='3'/><box at='3 0 5'/><box at='0 0 30'/>", new Vector3(3, 0, 4.5f), true),
            ("<box at='0 0 5' size='3'/><box at='3 0 5'/><box at='0 0 30'/>", new Vector3(0.5f, 0, 3.5f), false),
            // An object that hides only the character's feet stays visible.
            ("<box at='0 -1.4 5' size='3 2 1'/>", new Vector3(0, -0.8f, 4.5f), true),
            // An object that hides one side of the character's face fades out, however small it is.
            ("<box at='0.37 0.25 5' size='0.2'/>", new Vector3(0.37f, 0.25f, 4.9f), false),
            // A thin string in front of the character's face fades out.
            ("<box at='0.08 0 5' size='0.02 3 0.02' turn='0 0 6'/><box at='3 0 5'/>", new Vector3(3, 0, 4.5f), false),
            // An object right in front of the camera fades out, because it would fill the picture.
            ("<box at='0.5 0 1.2' size='0.2 3 0.2'/>", new Vector3(0.5f, 0, 1.1f), false),
            // The ground that the character walks on stays visible.
            ("<box at='0 -1 20' size='1 0.4 44'/>", new Vector3(0, -0.8f, 4.5f), true),
        })
        {
            using var window = new TestWindow();
            window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -0.8f, 8));
            var thing = TestWindow.AddModel(window.ReadMesh($"<mesh>{solids}</mesh>"), TestWindow.Red, default);
            // Check both before and after motionless objects are merged into larger meshes.
            foreach (var frames in new[] { 2, 100 })
            {
                // The character is green and the background black, so a red above 90 can come from
                // nothing but the object.
                using var seen = window.RunFrames(frames);
                Assert.Equal(isSeen, GetColorAt(seen, window, at).Red > 90);
            }
            // Whatever carries the character stays visible, even where it hides them, so each row
            // must show red now.
            window.Camera.Carrier = thing;
            using var carried = window.RunFrames();
            Assert.True(GetColorAt(carried, window, at).Red > 90);
        }
    }

    [WindowFact]
    public void Only_the_part_of_a_swing_frame_that_hides_the_rider_fades_out()
    {
        using var window = new TestWindow();
        window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -0.8f, 8));
        // As in the test above, one object has a part in front of the character and a part beside
        // them. There it faded out as a whole, but here it holds the seat, so the part beside them
        // must stay.
        var frame = TestWindow.AddModel(window.ReadMesh("<mesh><box at='0 0 5'/><box at='3 0 5'/></mesh>"), TestWindow.Red, default);
        var seat = new SceneObject("seat");
        // The carrier is the seat, not the frame. That the frame belongs to the ride follows from
        // its being the seat's parent.
        seat.SetParent(frame);
        window.Camera.Carrier = seat;
        // Check both before and after motionless objects are merged into larger meshes.
        foreach (var frames in new[] { 2, 100 })
        {
            using var seen = window.RunFrames(frames);
            Assert.False(GetColorAt(seen, window, new Vector3(0, 0, 4.5f)).Red > 90);
            Assert.True(GetColorAt(seen, window, new Vector3(3, 0, 4.5f)).Red > 90);
        }
        // The hidden part must not reappear while the rider swings aside for a moment.
        window.Camera.Subject.Transform.Position -= new Vector3(3, 0, 0);
        // With the rider at x = -3, the line of sight passes well beside the box in front, yet it
        // must still be gone after 60 frames.
        using var aside = window.RunFrames(60);
        Assert.False(GetColorAt(aside, window, new Vector3(0, 0, 4.5f)).Red > 90);
    }

    [WindowFact]
    public void Large_object_beside_the_followed_character_fades_out_unless_they_are_on_a_ride()
    {
        using var window = new TestWindow();
        window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -0.8f, 8));
        // The box reaches from x = 0.8 to 3.8, while the character is about 0.3 wide to each side
        // at that depth. It stands beside them without hiding them.
        TestWindow.AddModel(window.ReadMesh("<mesh><box at='2.3 0 5' size='3'/></mesh>"), TestWindow.Red, default);
        using var walking = window.RunFrames(100);
        Assert.False(GetColorAt(walking, window, new Vector3(1.7f, 0, 3.5f)).Red > 90);
        // The carrier is the character, not the box, so the box has to stay because of the ride
        // alone and not because it carries anybody.
        window.Camera.Carrier = window.Camera.Subject;
        using var riding = window.RunFrames(100);
        Assert.True(GetColorAt(riding, window, new Vector3(1.7f, 0, 3.5f)).Red > 90);
    }

    [WindowFact]
    public void Tree_trunk_stays_faded_out_while_it_hides_the_followed_character()
    {
        // The camera searches for obstacles only along a few lines. It must also notice a trunk that stands between them.
        foreach (var trunk in new[] { -0.1f, -0.25f, -0.4f })
        {
            using var window = new TestWindow();
            window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -0.8f, 8));
            // The crown, from y = 3 upwards, belongs to the same object but is high above the line
            // of sight.
            TestWindow.AddModel(
                window.ReadMesh($"<mesh><box at='{trunk} 0 7' size='0.3 3 0.3'/><box at='0 5 7' size='4'/></mesh>"), TestWindow.Red,
                default);
            for (var i = 0; i < 8; i++)
            {
                // The pauses grow from 20 to 41 frames, so a trunk that comes back at regular
                // intervals is likelier to be caught than with equal pauses.
                using var seen = window.RunFrames(20 + 3 * i);
                Assert.False(GetColorAt(seen, window, new Vector3(trunk, 0, 6.8f)).Red > 90);
            }
        }
    }

    [WindowFact]
    public void Fading_object_can_be_seen_through_another_fading_object()
    {
        using var window = new TestWindow();
        // The character starts high above both boxes, so neither is fading when the camera begins
        // to follow them. Moving them down to y = -0.8 makes both fade at once.
        var followed = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, 9, 8), 2);
        TestWindow.AddModel(Box, TestWindow.Red, new Vector3(0, 0, 3.5f));
        TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, 0, 5.5f), 3);
        window.Camera.Subject = followed;
        window.RunFrames().Dispose();
        followed.Transform.Position -= new Vector3(0, 9.8f, 0);
        using var going = window.RunFrames(7);
        // On this line of sight, the character's top is already passed: the line is at y = 0.7 at
        // depth 7, and they reach up to 0.2. So the green comes from the second box, seen through
        // the red one.
        var both = GetColorAt(going, window, new Vector3(0.3f, 0.3f, 3));
        Assert.True(both.Red > 60 && both.Green > 30, both.ToString());
    }

    [WindowFact]
    public void Attached_object_fades_out_together_with_its_parent()
    {
        using var window = new TestWindow();
        var place = new Vector3(2.3f, 0, 5);
        var hanging = TestWindow.AddModel(Box, TestWindow.Red, place, 0.4f);
        window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -0.8f, 8));
        var thing = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, 0, 5), 3);
        // By itself, the small box at x = 2.3 hides nothing and stays visible.
        using var alone = window.RunFrames();
        Assert.True(GetColorAt(alone, window, place).Red > 90);
        // As a child of the large box, it must fade out too, although it still hides nothing
        // itself.
        hanging.SetParent(thing, true);
        using var together = window.RunFrames(100);
        Assert.False(GetColorAt(together, window, place).Red > 90);
    }

    [WindowFact]
    public void Character_disappears_when_the_camera_is_too_close_to_them()
    {
        using var window = new TestWindow();
        // The body starts less than half a unit in front of the camera and would fill the lower
        // half of the picture.
        var near = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -1.2f, 1.7f), 2.5f);
        // This component makes the model count as a character, so it is hidden as a whole instead
        // of fading like a thing.
        near.Add<CapsuleCharacter>();
        // Add the face, which must disappear although it is farthest from the camera.
        TestWindow.AddModel(Box, Color.White, new Vector3(0, -0.6f, 3.3f), 0.2f).SetParent(near, true);
        // The particles belong to the character and must disappear with them. Without speed or
        // pull they don't drift away from the body.
        var sparks = near.Add<Particles>();
        (sparks.Mesh, sparks.StartColor, sparks.Room, sparks.Pull) = (Box, TestWindow.Green, Vector3.One, default);
        (sparks.Burst, sparks.Life, sparks.Speed) = (20, new Vector2(100), default);
        TestWindow.AddModel(Box, TestWindow.Red, new Vector3(0, 0, 8), 3);
        // The top of this box is a floor at y = -2.6, on which a shadow of the hidden character
        // would be seen.
        TestWindow.AddModel(Box, Color.White, new Vector3(0, -12.6f, 8), 20);
        AddSun(new Vector3(0.6f, -1, 1.6f));
        using var hidden = window.RunFrames();
        // Nobody is followed yet, so the character is still drawn and hides the red box.
        Assert.Equal("green", GetColorNameAt(hidden, window, new Vector3(0, -0.5f, 6.5f)));
        // The character must disappear both when the camera follows them and when it follows
        // somebody else.
        foreach (var followed in new[] { near, TestWindow.AddModel(Box, Color.White, new Vector3(9, 0, 8)) })
        {
            window.Camera.Subject = followed;
            using var seen = window.RunFrames();
            Assert.Equal("red", GetColorNameAt(seen, window, new Vector3(0, -0.5f, 6.5f)));
            // Compare with a picture without the character, who must not even cast a shadow.
            near.IsActive = false;
            // Body, face, particles and shadow each would change more than this tiny share of
            // pixels if they were still drawn.
            using var gone = window.RunFrames();
            near.IsActive = true;
            Assert.InRange(GetShareOfDifferentPixels(seen, gone), 0, 0.0005);
        }
    }

    /// <summary>The other character stands near the edge of the picture, where everything looks larger.</summary>
    [WindowFact]
    public void Other_character_is_hidden_only_when_they_look_much_larger_than_the_followed_one()
    {
        using var window = new TestWindow();
        window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -1, 6));
        var other = TestWindow.AddModel(Box, TestWindow.Red, default);
        other.Add<CapsuleCharacter>();
        // Compared by depth, the other character looks 6 / 3.6 = 1.67 times as large as the
        // followed one at first and is hidden. At 4.8 it is 1.25 times, and they stay.
        foreach (var (depth, isSeen) in new[] { (3.6f, false), (4.8f, true) })
        {
            // With x at half the depth, both places lie in the same sideways direction, so the
            // distance makes the difference and not the place in the picture.
            other.Transform.Position = new Vector3(depth / 2, -1, depth);
            using var picture = window.RunFrames();
            Assert.Equal(isSeen, GetColorNameAt(picture, window, other.Transform.Position) == "red");
        }
    }

    [WindowFact]
    public void Friend_is_hidden_when_they_run_between_the_camera_and_the_followed_character()
    {
        using var window = new TestWindow();
        window.Camera.Transform.Position = new Vector3(0, 2.5f, 0);
        var followed = window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, 0, 6));
        // The followed character is wide and low, the friend narrow and tall. The line of sight to
        // the followed one's top, at y = 1, is at about 1.55 at the friend's first place and 1.08
        // at the second, below the friend's top at 1.6. So the friend would cover them up to the
        // head.
        followed.Transform.LocalScale = new Vector3(2, 2, 0.2f);
        var friend = TestWindow.AddModel(Box, TestWindow.Red, default);
        friend.Transform.LocalScale = new Vector3(0.8f, 3.2f, 0.2f);
        foreach (var person in new[] { followed, friend }) person.Add<CapsuleCharacter>();
        // One place is well in front of the followed character, the other almost touches them.
        // Looking hardly larger must not save a friend who covers them.
        foreach (var place in new[] { 3.8f, 5.7f })
        {
            friend.Transform.Position = new Vector3(0, 0, place);
            using var seen = window.RunFrames();
            // Compare with a picture without the friend. Both pictures must look the same.
            friend.IsActive = false;
            using var alone = window.RunFrames();
            friend.IsActive = true;
            Assert.InRange(GetShareOfDifferentPixels(seen, alone), 0, 0.0005);
            // The friend must stay hidden when their motionless model is merged into a larger mesh.
            using var still = window.RunFrames(100);
            Assert.InRange(GetShareOfDifferentPixels(seen, still), 0, 0.001);
        }
    }

    [WindowFact]
    public void Friends_who_stand_side_by_side_are_both_visible_from_close_up()
    {
        using var window = new TestWindow();
        // The camera is at the height of the characters' heads and just 2.5 away.
        window.Camera.Transform.Position = new Vector3(0, 1.5f, 0);
        window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, 0, 2.5f));
        var friend = TestWindow.AddModel(Box, TestWindow.Red, new Vector3(0.9f, 0, 2.5f));
        foreach (var person in new[] { window.Camera.Subject, friend })
        {
            // Each is 0.7 wide and their middles are 0.9 apart, which leaves a gap of 0.2. Neither
            // hides the other, and they look equally large.
            person.Transform.LocalScale = new Vector3(0.7f, 3, 0.4f);
            person.Add<CapsuleCharacter>();
        }
        using var seen = window.RunFrames();
        Assert.Equal("green", GetColorNameAt(seen, window, new Vector3(0, 1.3f, 2.3f)));
        Assert.Equal("red", GetColorNameAt(seen, window, new Vector3(0.9f, 1.3f, 2.3f)));
    }

    [WindowFact]
    public void Dog_stays_visible_when_it_runs_between_the_camera_and_the_followed_character()
    {
        using var window = new TestWindow();
        window.Camera.Subject = TestWindow.AddModel(Box, TestWindow.Green, new Vector3(0, -1, 8), 2);
        // The height of 0 sets the dog apart from the other characters here, which keep the
        // default height. It stands directly in front of the followed one, where a person would be
        // hidden.
        TestWindow.AddModel(Box, TestWindow.Red, new Vector3(0, -1, 6.8f), 0.6f).Add<CapsuleCharacter>().Height = 0;
        using var seen = window.RunFrames();
        Assert.Equal("red", GetColorNameAt(seen, window, new Vector3(0, -1, 6.5f)));
    }

    /// <summary>Motionless objects are merged into a larger mesh until they move again.</summary>
    [WindowFact]
    public void Object_looks_the_same_after_merging_and_can_still_move()
    {
        using var window = new TestWindow();
        var left = TestWindow.AddModel(Box, TestWindow.Red, new Vector3(-1, 0, 8));
        TestWindow.AddModel(Box, TestWindow.Green, new Vector3(1, 0, 8));
        using var before = window.RunFrames();
        using var still = window.RunFrames(100);
        // Without this check, the test would also pass if nothing were ever merged.
        Assert.NotEmpty(window.World.Visuals.Cells);
        Assert.Equal("red", GetColorNameAt(still, window, new Vector3(-1, 0, 7.5f)));
        Assert.Equal("green", GetColorNameAt(still, window, new Vector3(1, 0, 7.5f)));
        // The first picture shows the separate models, the second the merged mesh. Slight
        // differences at the edges are allowed.
        Assert.True(GetShareOfDifferentPixels(before, still) < 0.001);

        left.Transform.Position = new Vector3(-1, 2, 8);
        using var moved = window.RunFrames();
        // The old place must be empty, or a copy of the box would have stayed in the merged mesh.
        Assert.Equal("black", GetColorNameAt(moved, window, new Vector3(-1, 0, 7.5f)));
        Assert.Equal("red", GetColorNameAt(moved, window, new Vector3(-1, 2, 7.5f)));
        left.DestroyNow();
        using var gone = window.RunFrames();
        Assert.Equal("black", GetColorNameAt(gone, window, new Vector3(-1, 2, 7.5f)));
    }

    [WindowFact]
    public void Sun_casts_shadows_at_every_quality_level()
    {
        foreach (var quality in new[] { 0, 1, 3, 5 })
        {
            using var window = new TestWindow(quality);
            window.Camera.Transform.Position = new Vector3(0, 6, -8);
            window.Camera.Transform.LookAt(default);
            // The light falls equally far sideways and down. The ball at (-1, 2, 0) is 2 above the
            // ground, so its shadow lies 2 farther along x, at (1, 0, 0), while the ground right
            // below it stays lit.
            AddSun(new Vector3(1, -1, 0));
            TestWindow.AddModel(Box, Color.White, new Vector3(0, -10, 0), 20);
            TestWindow.AddModel(Ball, Color.White, new Vector3(-1, 2, 0));
            using var picture = window.RunFrames();
            var (lit, shaded) = (GetColorAt(picture, window, new Vector3(-1, 0, 0)), GetColorAt(picture, window, new Vector3(1, 0, 0)));
            // A difference in brightness is enough, because how dark a shadow looks may vary with
            // the quality.
            Assert.True(lit.Red - shaded.Red > 40, $"quality {quality}: {lit} is no lighter than {shaded}");
        }
    }

    [WindowFact]
    public void Shadow_on_the_ground_starts_right_at_the_shoes()
    {
        foreach (var quality in new[] { 0, 3 })
        {
            using var window = new TestWindow(quality);
            window.Camera.Transform.Position = new Vector3(0, 3, -3);
            window.Camera.Transform.LookAt(default);
            AddSun(new Vector3(1, -1, 0));
            // The small second box hovers between the camera and the shoe and belongs to the same
            // model as the ground, which makes the ground an obstacle when the shoe is followed.
            var ground = window.ReadMesh("<mesh><box at='0 -10 0' size='20'/><box at='-0.25 2.1 -1.5' size='0.3'/></mesh>");
            // The ground must not cast a shadow, so the darkness measured below comes from the
            // shoe.
            TestWindow.AddModel(ground, Color.White, default).Get<Model>()!.CastsShadow = false;
            var shoe = TestWindow.AddModel(Box, Color.White, new Vector3(-0.5f, 0, 0));
            // The shoe ends at x = 0 and its top is at y = 0.15. With light at 45 degrees, its
            // shadow on the ground reaches just from x = 0 to 0.15.
            shoe.Transform.LocalScale = new Vector3(1, 0.3f, 1);
            // When the camera follows the shoe, part of the ground fades out, but the shadow must stay.
            foreach (var followed in new[] { null, shoe })
            {
                window.Camera.Subject = followed;
                using var picture = window.RunFrames();
                // The point at 0.06 lies inside this narrow strip. A shadow that starts a little
                // away from the shoe would miss it. The point at 0.5 is in the sun.
                var (lit, shaded) = (
                    GetColorAt(picture, window, new Vector3(0.5f, 0, 0)), GetColorAt(picture, window, new Vector3(0.06f, 0, 0)));
                Assert.True(lit.Red - shaded.Red > 40, $"quality {quality}, {followed}: {lit} is no lighter than {shaded}");
            }
        }
    }

    [WindowFact]
    public void Smoothed_edges_have_no_dark_dots()
    {
        using var window = new TestWindow(5);
        window.Camera.Background = Color.White;
        // Tiny shapes with few sides give many edges that are thinner than a pixel, where
        // smoothing is hardest.
        var flower = window.ReadMesh(
            "<mesh wind='0.14'><cone size='0.05 0.28 0.05' around='4'/><ball at='0 0.28 0' size='0.19 0.11 0.19' around='6'/>"
            + "<ball at='0 0.33 0' size='0.07' around='4'/></mesh>");
        // This makes 30 rows of 30 flowers. The integer division i / 30 gives the row: flower 61
        // is the second one in the third row, at x = -5.59 and z = 7.14.
        for (var i = 0; i < 900; i++) TestWindow.AddModel(flower, Color.White, new Vector3(i % 30 * 0.41f - 6, -2, 6 + i / 30 * 0.57f));
        using var picture = window.RunFrames();
        // Flowers and background are white, so shading alone may darken a pixel. One whose green
        // is below 60 counts as a dark dot.
        Assert.InRange(picture.Pixels.Min(pixel => pixel.Green), 60, 255);
    }

    [WindowFact]
    public void Wind_moves_only_the_top_of_a_plant()
    {
        foreach (var quality in new[] { 0, 3 })
        {
            using var window = new TestWindow(quality);
            // In the mesh, the plant stands on y = 0 and is 3 high. The model is placed 1.5 lower,
            // so it reaches from -1.5 to 1.5 in the scene.
            TestWindow.AddModel(
                window.ReadMesh("<mesh wind='0.14'><box at='0 1.5 0' size='0.5 3 0.5'/></mesh>"), TestWindow.Red, new Vector3(0, -1.5f, 6));
            // These collect the left edge in each picture, in pixels, close to the top and close
            // to the foot. The spread between the smallest and the largest value is how far the
            // plant swings there.
            var (tops, feet) = (new HashSet<int>(), new HashSet<int>());
            for (var i = 0; i < 10; i++)
            {
                // The plant must keep swaying after it has been merged into a larger mesh.
                using var picture = window.RunFrames(20);
                tops.Add(FindLeftEdge(picture, window, 1.3f));
                feet.Add(FindLeftEdge(picture, window, -1.45f));
            }
            Assert.True(tops.Max() - tops.Min() > 8, $"quality {quality}: the top stays between {tops.Min()} and {tops.Max()}");
            Assert.True(feet.Max() - feet.Min() < 3, $"quality {quality}: the foot moves from {feet.Min()} to {feet.Max()}");
        }

        static int FindLeftEdge(SKBitmap picture, TestWindow window, float height)
        {
            // The camera's y counts upwards, a picture's rows downwards, so the distance from the
            // middle is subtracted. In a picture 720 high with 2 pixels per unit, a point 100
            // units above the middle is in row 360 - 200 = 160.
            var row = picture.Height / 2
                - (int)((window.Camera.ToScreen(new Vector3(0, height, 5.75f)).Y - window.World.Surface.Height / 2)
                    * window.World.Surface.PixelsPerUnit);
            // Takes the first red pixel from the left. It throws if the row has none, which fails
            // the test.
            return Enumerable.Range(0, picture.Width).First(x => picture.GetPixel(x, row).Red > 90);
        }
    }

    /// <summary>Only a few lamps can light the picture at once. The nearest one must be among them.</summary>
    [WindowFact]
    public void Nearest_lamp_lights_its_surroundings_when_there_are_many_lamps()
    {
        using var window = new TestWindow(3);
        // Turn off the sunlight so that the lamps make the difference between the two pictures.
        new SceneObject("night").Add<Sun>().Brightness = 0;
        TestWindow.AddModel(Box, Color.White, new Vector3(0, 0, 12), 8);
        using var dark = window.RunFrames();
        // The lamps are added from the farthest, at z = 200, to z = 10, and the nearest comes
        // last. Taking the first few in order of creation would leave it out.
        for (var i = 0; i < 20; i++) AddLamp(new Vector3(2, 0, 200 - 10 * i));
        AddLamp(new Vector3(2, 0, 7));
        using var lit = window.RunFrames();
        // The first point is 1 away from the nearest lamp. The second is about 5.1 away, beyond
        // the lamp's reach of 4, so its colour must not change at all.
        var (near, far) = (new Vector3(2, 0, 8), new Vector3(-3, 0, 8));
        Assert.True(GetColorAt(lit, window, near).Red > GetColorAt(dark, window, near).Red + 40);
        Assert.Equal(GetColorAt(dark, window, far), GetColorAt(lit, window, far));

        static void AddLamp(Vector3 place)
        {
            var lamp = new SceneObject("lamp").Add<Lamp>();
            lamp.Transform.Position = place;
            lamp.Reach = 4;
        }
    }

    [WindowFact]
    public void Sprites_and_transparent_objects_are_drawn_in_the_right_order()
    {
        using var window = new TestWindow();
        // The half transparent red box and the green one behind it lie in the same direction,
        // since -2/6 = -3/9, so their colours must mix.
        var half = TestWindow.AddModel(Box, TestWindow.Red.WithAlpha(0.5f), new Vector3(-2, 0, 6)).Get<Model>()!;
        TestWindow.AddModel(Box, TestWindow.Green, new Vector3(-3, 0, 9), 2);
        // With equal order, the nearer sprite wins, although the farther one is added later.
        AddSprite(TestWindow.Red, new Vector3(2, 0, 6), 0);
        AddSprite(TestWindow.Green, new Vector3(2, 0, 9), 0);
        AddSprite(TestWindow.Red, new Vector3(0, 0, 6), 0);
        // A higher order beats the distance: this sprite is farther away but must cover the red
        // one.
        AddSprite(TestWindow.Green, new Vector3(0, 0, 9), 1);
        using var picture = window.RunFrames();
        var mixed = GetColorAt(picture, window, new Vector3(-2, 0, 5.5f));
        Assert.True(mixed is { Red: > 60, Green: > 60 }, $"{mixed} is no mixture");
        Assert.Equal("red", GetColorNameAt(picture, window, new Vector3(2, 0, 6)));
        Assert.Equal("green", GetColorNameAt(picture, window, new Vector3(0, 0, 6)));
        // Without transparency, the same model must hide the green box again.
        half.Color = TestWindow.Red;
        using var solid = window.RunFrames();
        Assert.Equal("red", GetColorNameAt(solid, window, new Vector3(-2, 0, 5.5f)));

        static void AddSprite(Color color, Vector3 place, int order)
        {
            using var surface = SKSurface.Create(new SKImageInfo(100, 100));
            // The image is white so that the sprite's colour alone decides what is seen.
            surface.Canvas.Clear(SKColors.White);
            var thing = new SceneObject("sprite");
            thing.Transform.Position = place;
            var sprite = thing.Add<SpriteInWorld>();
            (sprite.Sprite, sprite.Color, sprite.Order) = (new Sprite(surface.Snapshot()), color, order);
        }
    }

    [WindowFact]
    public void Picture_on_an_object_is_upright_before_and_after_merging()
    {
        using var surface = SKSurface.Create(new SKImageInfo(64, 64));
        surface.Canvas.Clear(SKColors.Black);
        using var paint = new SKPaint { Color = SKColors.Red };
        // The upper left quarter becomes red and the upper right one green, while the lower half
        // stays black. A picture that is mirrored or upside down would then show a wrong colour at
        // one of the points below.
        surface.Canvas.DrawRect(0, 0, 32, 32, paint);
        paint.Color = new SKColor(0, 255, 0);
        surface.Canvas.DrawRect(32, 0, 32, 32, paint);
        var sprite = new Sprite(surface.Snapshot());
        using var window = new TestWindow();
        foreach (var (mesh, x) in new[] { (Box, -1.5f), (Ball, 1.5f) })
            TestWindow.AddModel(mesh, Color.White, new Vector3(x, 0, 6), 2).Get<Model>()!.Picture = sprite;
        // Two frames show the separate models, 100 the merged ones.
        foreach (var frames in new[] { 2, 100 })
        {
            using var picture = window.RunFrames(frames);
            foreach (var x in new[] { -1.5f, 1.5f })
            {
                Assert.Equal("red", GetColorNameAt(picture, window, new Vector3(x - 0.3f, 0.3f, 5)));
                Assert.Equal("green", GetColorNameAt(picture, window, new Vector3(x + 0.3f, 0.3f, 5)));
                Assert.Equal("black", GetColorNameAt(picture, window, new Vector3(x + 0.3f, -0.3f, 5)));
            }
        }
    }

    [WindowFact]
    public void Distant_stripes_are_smoothed_even_when_text_is_on_the_screen()
    {
        using var surface = SKSurface.Create(new SKImageInfo(256, 256));
        surface.Canvas.Clear(SKColors.Black);
        using var paint = new SKPaint { Color = SKColors.Red };
        // Each stripe is 2 pixels wide and followed by a gap of 2, far finer than the screen can
        // show at this distance.
        for (var x = 0; x < 256; x += 4) surface.Canvas.DrawRect(x, 0, 2, 256, paint);
        using var window = new TestWindow(quality: 1);
        TestWindow.AddModel(Box, Color.White, new Vector3(0, 0, 20), 3).Get<Model>()!.Picture = new Sprite(surface.Snapshot());
        // Text on the screen is drawn besides the scene and must not spoil how the scene's
        // pictures are smoothed.
        var thing = new SceneObject("words");
        thing.Add<UICanvas>();
        var words = new SceneObject("label");
        words.SetParent(thing);
        words.Add<Text>().Value = "你好";
        using var picture = window.RunFrames(3);
        // The points are 0.1 apart, which is about 8.5 pixels of the image and no multiple of the
        // stripes' period of 4. Without smoothing, some would hit stripes and others gaps, and the
        // reds would differ widely.
        var reds = Enumerable.Range(-10, 20).Select(x => (int)GetColorAt(picture, window, new Vector3(x * 0.1f, 1, 18.5f)).Red).ToArray();
        Assert.True(reds.Max() - reds.Min() < 20, string.Join(' ', reds));
    }

    [WindowFact]
    public void Inactive_camera_can_take_an_upright_photo()
    {
        using var window = new TestWindow();
        TestWindow.AddModel(Ball, TestWindow.Red, new Vector3(0, 1, 8));
        // The green ball is larger and therefore drawn last, but it must still appear behind the red one.
        TestWindow.AddModel(Ball, TestWindow.Green, new Vector3(0, 1.5f, 12), 2);
        using var target = new CameraPicture(200, 100);
        var other = new SceneObject("photo").Add<Camera>();
        (other.Target, other.HasSky) = (target, false);
        // An inactive camera takes no part in the window's frames, so the picture has to come from
        // the call of Draw below.
        other.Object.IsActive = false;
        other.Draw();
        using var photo = target.ReadPixels!()!;
        var seen = other.ToScreen(new Vector3(0, 1, 8));
        // The camera counts y from the bottom, the photo from the top. The ball is above the
        // middle, so a photo that is upside down would fail.
        Assert.Equal("red", GetColorName(photo.GetPixel((int)seen.X, 100 - (int)seen.Y)));
        // Without a sky, places where nothing is drawn stay transparent.
        Assert.Equal(0, photo.GetPixel(100, 90).Alpha);
    }

    [WindowFact]
    public void Portrait_scene_fills_a_wide_window()
    {
        using var window = new TestWindow();
        window.World.Surface.IsPortrait = true;
        window.Camera.Background = TestWindow.Green;
        using var picture = window.RunFrames();
        // The four corners must show the background. Bars beside a narrow portrait picture would
        // leave them in another colour.
        foreach (var (x, y) in new[] { (0, 0), (639, 0), (0, 359), (639, 359) })
            Assert.Equal("green", GetColorName(picture.GetPixel(x, y)));
    }

    private static void AddSun(Vector3 lightDirection)
    {
        // The sun stays at the origin, so looking at a point is the same as facing in that
        // direction, and its length doesn't matter.
        var sun = new SceneObject("sun");
        sun.Transform.LookAt(lightDirection);
        sun.Add<Sun>();
    }

    /// <summary>
    /// Returns what is drawn on the line of sight to the point, which may be something in front of
    /// or behind it. The camera gives units counted from the bottom of the surface. They are turned
    /// upside down, scaled to pixels and moved by the surface's corner. With a height of 360, 2
    /// pixels per unit and the corner at (0, 0), (100, 300) becomes pixel (200, 120).
    /// </summary>
    private static SKColor GetColorAt(SKBitmap picture, TestWindow window, Vector3 scenePoint)
    {
        var surface = window.World.Surface;
        var seen = window.Camera.ToScreen(scenePoint);
        return picture.GetPixel(
            (int)(surface.Corner.X + seen.X * surface.PixelsPerUnit),
            (int)(surface.Corner.Y + (surface.Height - seen.Y) * surface.PixelsPerUnit));
    }

    private static string GetColorNameAt(SKBitmap picture, TestWindow window, Vector3 scenePoint) =>
        GetColorName(GetColorAt(picture, window, scenePoint));

    /// <summary>
    /// Blue is ignored. The ranges leave gaps, so a mixed or dim colour matches no name and is
    /// returned as its value, which then appears in the message of the failed test.
    /// </summary>
    private static string GetColorName(SKColor color) => color switch
    {
        { Red: > 90, Green: < 60 } => "red",
        { Red: < 60, Green: > 90 } => "green",
        { Red: < 20, Green: < 20 } => "black",
        _ => color.ToString(),
    };

    /// <summary>Returns the share of pixels that are clearly different, from 0 to 1.</summary>
    private static double GetShareOfDifferentPixels(SKBitmap a, SKBitmap b)
    {
        // Both pictures must have the same size, because the loops follow the first one. A pixel
        // counts when its red or green differs by 9 or more, so faint noise is ignored.
        var different = 0;
        for (var y = 0; y < a.Height; y++)
            for (var x = 0; x < a.Width; x++)
                if (Math.Abs(a.GetPixel(x, y).Red - b.GetPixel(x, y).Red) > 8
                    || Math.Abs(a.GetPixel(x, y).Green - b.GetPixel(x, y).Green) > 8)
                    different++;
        // The cast comes before the division, since dividing whole numbers would give 0 for any
        // share below 1.
        return (double)different / (a.Width * a.Height);
    }
}
