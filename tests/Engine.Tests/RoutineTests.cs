using System.Collections;

namespace Engine.Tests;

public class RoutineTests
{
    [Fact]
    public void Each_wait_ends_at_its_own_moment()
    {
        using var test = new TestWorld();
        var owner = new SceneObject("owner");
        var log = new List<string>();
        var inner = test.World.Routines.Start(Inner(), owner);
        test.World.Routines.Start(Outer(), owner);
        Assert.Equal(["begin"], log);

        test.Run(seconds: 0.02);
        Assert.Equal(["begin", "frame 1"], log);
        test.Run(seconds: 0.02);
        Assert.Equal(["begin", "frame 1", "step 2", "end 2"], log);
        test.Run(30, seconds: 0.02);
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
    public void A_routine_ends_with_its_owner_and_a_failure_ends_only_its_own()
    {
        using var test = new TestWorld();
        var owner = new SceneObject("owner");
        var count = 0;
        test.World.Routines.Start(Count(), owner);
        test.World.Routines.Start(Fail(), owner);
        test.Run(2);
        Assert.Contains("InvalidOperationException", Assert.Single(test.TakeErrors()));
        Assert.Equal(3, count);

        owner.IsActive = false;
        owner.IsActive = true;
        test.Run(2);
        Assert.Equal(3, count);

        test.World.Routines.Start(Count(), owner);
        owner.Destroy();
        test.Run(2);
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
