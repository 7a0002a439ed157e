/*
 * Checks when routines continue and what ends them. A routine runs up to its first yield inside
 * Start, and later parts run only while TestWorld runs frames, so the frame numbers and counts
 * below are exact. An error left in the world would fail the test on disposal, which is why the
 * second test takes the expected one.
 */
using System.Collections;

namespace Engine.Tests;

public class RoutineTests
{
    [Fact]
    public void Routine_continues_as_soon_as_its_wait_is_over()
    {
        using var test = new TestWorld();
        var owner = new SceneObject("owner");
        var log = new List<string>();
        var inner = test.World.Routines.Start(Inner(), owner);
        test.World.Routines.Start(Outer(), owner);
        Assert.Equal(["begin"], log);

        // The wait for a physics step ends only in frame 2, whose end then also ends the
        // EndOfFrame wait.
        test.RunFrames(secondsPerFrame: 0.02);
        Assert.Equal(["begin", "frame 1"], log);
        test.RunFrames(secondsPerFrame: 0.02);
        Assert.Equal(["begin", "frame 1", "step 2", "end 2"], log);
        // At 0.02 s per frame, 0.55 s are over in frame 28, at 0.56 s. The outer routine must
        // follow in that same frame, not in the next.
        test.RunFrames(30, secondsPerFrame: 0.02);
        Assert.Equal(["inner 28", "outer 28"], log[4..]);

        IEnumerator Outer()
        {
            log.Add("begin");
            yield return 0;
            log.Add($"frame {test.World.Time.Frame}");
            yield return Wait.Step;
            log.Add($"step {test.World.Time.Frame}");
            yield return Wait.EndOfFrame;
            log.Add($"end {test.World.Time.Frame}");
            yield return inner;
            log.Add($"outer {test.World.Time.Frame}");
        }

        IEnumerator Inner()
        {
            yield return Wait.Seconds(0.55f);
            log.Add($"inner {test.World.Time.Frame}");
        }
    }

    [Fact]
    public void Routine_stops_only_when_it_fails_or_its_owner_is_gone()
    {
        using var test = new TestWorld();
        var owner = new SceneObject("owner");
        var count = 0;
        test.World.Routines.Start(Count(), owner);
        test.World.Routines.Start(Fail(), owner);
        test.RunFrames(2);
        Assert.Contains("InvalidOperationException", Assert.Single(test.TakeErrors()));
        // Count runs once in Start and once in each of two frames, which makes 3. The failure of
        // the other routine with the same owner must not stop it.
        Assert.Equal(3, count);

        // Switching the owner off ends its routines for good, even if it is on again before the
        // next frame.
        owner.IsActive = false;
        owner.IsActive = true;
        test.RunFrames(2);
        Assert.Equal(3, count);

        test.World.Routines.Start(Count(), owner);
        owner.Destroy();
        test.RunFrames(2);
        // Start makes it 4. The routine still gets one turn in the frame after Destroy, which
        // makes 5, and none after that.
        Assert.Equal(5, count);

        IEnumerator Count()
        {
            while (true)
            {
                count++;
                yield return null;
            }
        }

        static IEnumerator Fail()
        {
            yield return null;
            throw new InvalidOperationException();
        }
    }
}
