/*
 * Runs animation controllers written as XML on small object trees and checks the poses, state
 * changes and method calls that result. CreateAnimator puts the XML into the assets of a
 * TestWorld, builds an object from a template that refers to it and returns its Animator. The
 * tests then set parameters, advance time with RunFrames or AdvanceAndApplyPose, and compare
 * values worked out from the keys.
 */
using System.Numerics;

namespace Engine.Tests;

public class AnimationTests
{
    /// <summary>
    /// The calls stand out of time order, so the expected order 1, 2, 3 has to come from their
    /// times. The one at 0.25 falls on the end of the loop, the same moment as the next loop's call
    /// at 0. After three loops the controller goes on to Last.
    /// </summary>
    private const string Blink = """
        <controller>
          <trigger names="go"/>
          <state name="Blink" length="0.25" loop="true">
            <call at="0.25" method="Press" number="3"/>
            <call at="0" method="Press" number="1"/>
            <call at="0.1" method="Press" number="2"/>
          </state>
          <state name="Last"><call at="0.5" method="Press" number="9"/></state>
          <go from="Blink" to="Last" after="3"/>
          <go from="Last" to="Blink" when="go"/>
        </controller>
        """;

    [Theory]
    [InlineData(0.01)]
    [InlineData(0.125)]
    [InlineData(0.19)]
    public void Animation_events_fire_once_per_loop_and_in_order_at_any_frame_rate(double frame)
    {
        using var test = new TestWorld();
        CreateAnimator(test, Blink).Object.Add<Recorder>();
        Recorder.TakeLog();
        // The cast rounds down: 0.19 gives 10 frames, or 1.9 seconds, still enough for three loops
        // of 0.25 and the call at 0.5 in Last. At that rate, one step from 0.19 to 0.38 covers
        // calls 3, 1 and 2.
        test.RunFrames((int)(2 / frame), frame);
        string[] pass = ["press 1", "press 2", "press 3"];
        Assert.Equal(
            [.. pass, .. pass, .. pass, "press 9"], Recorder.TakeLog().Where(line => line.StartsWith("press", StringComparison.Ordinal)));
    }

    [Fact]
    public void Animators_keep_their_speed_when_an_event_disables_others()
    {
        using var test = new TestWorld();
        const string Clip = """
            <controller>
              <state name="Go" length="10"><move keys="0 0 0 0 | 10 10 0 0" even="true"/><call at="0.5" method="Finish"/></state>
            </controller>
            """;
        var animators = Enumerable.Range(0, 5).Select(_ => CreateAnimator(test, Clip)).ToList();
        // The animators move 1 unit a second and reach the call at 0.5 in the second frame, where
        // number 2 disables three objects. By then 0 and 2 have moved to 0.5 and 3 still stands at
        // 0.25, while 1 and 4 must get their full second.
        animators[2].Object.Add<ObjectDisabler>().Victims = [animators[0].Object, animators[2].Object, animators[3].Object];
        test.RunFrames(4, 0.25);
        Assert.Equal([0.5f, 1, 0.5f, 0.25f, 1], animators.Select(animator => animator.Transform.LocalPosition.X));
    }

    [Fact]
    public void Animation_state_changes_when_its_conditions_are_met()
    {
        using var test = new TestWorld();
        var animator = CreateAnimator(test, """
            <controller>
              <trigger names="open"/>
              <bool names="down"/>
              <float names="speed"/>
              <state name="Rest"/>
              <state name="Open"><scale of="inner/arm" keys="0 0.5 0.5 0.5 | 1 1 1 1"/></state>
              <state name="Run" speed="2">
                <turn of="arm" keys="0 0 0 0 | 1 0 90 0" even="true"/>
                <show of="inner" keys="0 0 | 0.5 1"/>
              </state>
              <go to="Open" when="open" over="0"/>
              <go from="Open Rest" to="Run" when="speed > 1 &amp; !down" over="0"/>
            </controller>
            """);
        var arm = animator.Object.FindBelow("arm")!;
        animator.SetTrigger("open");
        // A step of zero still takes the transition, which has no blend, and applies the key at
        // time 0: a scale of 0.5.
        animator.AdvanceAndApplyPose(0);
        Assert.Equal(("Open", 0.5f), (animator.GetStateName(), arm.Transform.LocalScale.X));

        animator.SetFloat("speed", 2);
        animator.SetBool("down", true);
        test.RunFrames();
        Assert.Equal("Open", animator.GetStateName());
        animator.SetBool("down", false);
        test.RunFrames(1, 0.2);
        // Run plays at double speed, so 0.2 seconds bring it to 0.4: the arm turns 0.4 * 90 = 36
        // degrees, and inner stays hidden until 0.5. Run has no scale keys, so the arm returns to
        // its scale of 1.
        Assert.Equal(("Run", 1f, false), (animator.GetStateName(), arm.Transform.LocalScale.X, arm.Parent!.IsActive));
        Assert.Equal(36, arm.Transform.LocalAngles.Y, 0.01);

        animator.SetFloat("speed", 0);
        Assert.True(animator.Play(animator.GetStateNumber(), 0, 0.75f));
        animator.Speed = 0;
        test.RunFrames(5);
        Assert.Equal((0.75f, true), (animator.GetStateProgress(), arm.Parent.IsActive));
        Assert.Equal(67.5, arm.Transform.LocalAngles.Y, 0.01);
        Assert.False(animator.Play("Missing"));
    }

    /// <summary>Clients send each other animation states as numbers, so a new version of the game must not change them.</summary>
    [Fact]
    public void Number_of_an_animation_state_never_changes() =>
        Assert.Equal(-1791537629, AnimationController.HashStatePath("Base Layer.Revolve360"));

    [Fact]
    public void Animation_layers_blend_independently_of_each_other()
    {
        using var test = new TestWorld();
        var animator = CreateAnimator(test, """
            <controller>
              <trigger names="wave"/>
              <layer name="Legs"><state name="Up"><move of="inner" keys="0 0 1 0"/></state></layer>
              <layer name="Arms">
                <state name="Rest"><move of="arm" keys="0 0 0 0"/></state>
                <state name="Wave"><move of="arm" keys="0 4 0 0"/><set what="SoundSource.Volume" keys="0 0.25"/></state>
                <go to="Wave" when="wave" over="0.4"/>
              </layer>
            </controller>
            """);
        var source = animator.Object.Add<SoundSource>();
        test.RunFrames();
        animator.SetTrigger("wave");
        test.RunFrames(1, 0.1);
        var inner = animator.Object.Find("inner")!;
        // A quarter of the 0.4 second blend has passed, so the arm is a quarter of the way from 0
        // to 4. The volume already has its full value, and the Legs layer still holds inner at 1.
        Assert.Equal((1f, 1f), (inner.Transform.LocalPosition.Y, MathF.Round(inner.Find("arm")!.Transform.LocalPosition.X, 4)));
        Assert.Equal(0.25f, source.Volume);

        // Switch to another controller, which must start from the original pose.
        test.World.Assets.Add(
            new TextSource("Assets/other", """<controller><state name="Down"><move of="inner" keys="0 0 -1 0"/></state></controller>"""));
        animator.Controller = test.World.Assets.Find<AnimationController>("Assets/other");
        test.RunFrames();
        Assert.Equal((-1f, 0f), (inner.Transform.LocalPosition.Y, inner.Find("arm")!.Transform.LocalPosition.X));
    }

    [Fact]
    public void Errors_in_an_animation_file_are_reported_with_their_line()
    {
        using var test = new TestWorld();
        CreateAnimator(test, """
            <controller>
              <state name="A"><turn keys="0 1 2"/><spin keys="0 1"/></state>
              <state name="C"><scale path="arm" keys="0 0 0 1"/></state>
              <go to="B"/>
              <go to="A" when="fly"/>
            </controller>
            """);
        Assert.Equal([2, 2, 2, 3, 4, 5], test.TakeErrors().Select(error => int.Parse(error.Split(':')[1])));
    }

    private static Animator CreateAnimator(TestWorld test, string controller)
    {
        test.World.Assets.Add(new TextSource("Assets/test", controller));
        return test.ReadTemplate("""
            <object><Animator controller="Assets/test"/><object name="inner"><object name="arm"/></object></object>
            """).CreateObject().Get<Animator>()!;
    }

    /// <summary>
    /// The animation event finds Finish by its name, so a rename must also change the XML. Victims
    /// may include the object that this component belongs to.
    /// </summary>
    private sealed class ObjectDisabler : Component
    {
        public List<SceneObject> Victims = [];

        public void Finish() => Victims.ForEach(victim => victim.IsActive = false);
    }
}
