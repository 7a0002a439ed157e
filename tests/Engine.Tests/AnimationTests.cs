using System.Numerics;

namespace Engine.Tests;

public class AnimationTests
{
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
    public void Each_event_comes_once_a_pass_and_in_order_however_long_the_frame(double frame)
    {
        using var test = new TestWorld();
        Make(test, Blink).Object.Add<Recorder>();
        Recorder.Take();
        test.Run((int)(2 / frame), frame);
        string[] pass = ["press 1", "press 2", "press 3"];
        Assert.Equal(
            [.. pass, .. pass, .. pass, "press 9"], Recorder.Take().Where(line => line.StartsWith("press", StringComparison.Ordinal)));
    }

    [Fact]
    public void An_event_that_ends_another_animator_leaves_the_rest_their_pace()
    {
        using var test = new TestWorld();
        const string Clip = """
            <controller>
              <state name="Go" length="10"><move keys="0 0 0 0 | 10 10 0 0" even="true"/><call at="0.5" method="Finish"/></state>
            </controller>
            """;
        var all = Enumerable.Range(0, 5).Select(_ => Make(test, Clip)).ToList();
        all[2].Object.Add<Ender>().Victims = [all[0].Object, all[2].Object, all[3].Object];
        test.Run(4, 0.25);
        Assert.Equal([0.5f, 1, 0.5f, 0.25f, 1], all.Select(animator => animator.Transform.LocalPosition.X));
    }

    [Fact]
    public void States_follow_their_conditions_and_a_pose_can_be_taken_at_once()
    {
        using var test = new TestWorld();
        var animator = Make(test, """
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
        animator.Evaluate(0);
        Assert.Equal(("Open", 0.5f), (animator.StateName(), arm.Transform.LocalScale.X));

        animator.SetFloat("speed", 2);
        animator.SetBool("down", true);
        test.Run();
        Assert.Equal("Open", animator.StateName());
        animator.SetBool("down", false);
        test.Run(1, 0.2);
        Assert.Equal(("Run", 1f, false), (animator.StateName(), arm.Transform.LocalScale.X, arm.Parent!.IsActive));
        Assert.Equal(36, arm.Transform.LocalAngles.Y, 0.01);

        animator.SetFloat("speed", 0);
        Assert.True(animator.Play(animator.StateNumber(), 0, 0.75f));
        animator.Speed = 0;
        test.Run(5);
        Assert.Equal((0.75f, true), (animator.StateShare(), arm.Parent.IsActive));
        Assert.Equal(67.5, arm.Transform.LocalAngles.Y, 0.01);
        Assert.False(animator.Play("Missing"));
    }

    /// <summary>Clients send each other animation states as numbers, so a new version of the game must not change them.</summary>
    [Fact]
    public void A_states_number_never_changes() => Assert.Equal(-1791537629, AnimationController.Hash("Base Layer.Revolve360"));

    [Fact]
    public void Layers_go_over_softly_each_for_itself_and_settings_follow_a_clip()
    {
        using var test = new TestWorld();
        var animator = Make(test, """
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
        test.Run();
        animator.SetTrigger("wave");
        test.Run(1, 0.1);
        var inner = animator.Object.Find("inner")!;
        Assert.Equal((1f, 1f), (inner.Transform.LocalPosition.Y, MathF.Round(inner.Find("arm")!.Transform.LocalPosition.X, 4)));
        Assert.Equal(0.25f, source.Volume);

        // A new controller starts from the original pose, not from the last pose of the previous controller.
        test.World.Assets.Add(
            new TextSource("Assets/other", """<controller><state name="Down"><move of="inner" keys="0 0 -1 0"/></state></controller>"""));
        animator.Controller = test.World.Assets.Find<AnimationController>("Assets/other");
        test.Run();
        Assert.Equal((-1f, 0f), (inner.Transform.LocalPosition.Y, inner.Find("arm")!.Transform.LocalPosition.X));
    }

    [Fact]
    public void Faults_are_told_with_their_line()
    {
        using var test = new TestWorld();
        Make(test, """
            <controller>
              <state name="A"><turn keys="0 1 2"/><spin keys="0 1"/></state>
              <state name="C"><scale path="arm" keys="0 0 0 1"/></state>
              <go to="B"/>
              <go to="A" when="fly"/>
            </controller>
            """);
        Assert.Equal([2, 2, 2, 3, 4, 5], test.TakeErrors().Select(error => int.Parse(error.Split(':')[1])));
    }

    private static Animator Make(TestWorld test, string controller)
    {
        test.World.Assets.Add(new TextSource("Assets/test", controller));
        return test.Read("""
            <object><Animator controller="Assets/test"/><object name="inner"><object name="arm"/></object></object>
            """).Make().Get<Animator>()!;
    }

    private sealed class Ender : Component
    {
        public List<SceneObject> Victims = [];

        public void Finish() => Victims.ForEach(victim => victim.IsActive = false);
    }
}
