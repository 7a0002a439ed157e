using System.Numerics;

namespace Client.Tests.Park;

public sealed class OrchardTests
{
    private const int Tree = 3;
    private const int Apple = 1;

    [Fact]
    public void Players_shake_apples_from_the_trees_and_give_them_away()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);
        Assert.Equal(3, Apples(ben));

        anna.Do(() => GameManager.Instance.Tap(Global.TAG_TREE, Find(anna).treeCollider!.Object));
        park.RunUntil(() => Apples(ben) < 3);
        for (var shakes = 1; shakes <= 4; shakes++)
        {
            if (shakes > 1) anna.Do(() => GameService.Instance.PlayerAction(Tree, 1));
            park.Run(0.5);
            Assert.Equal(Math.Max(3 - shakes, 0), Apples(ben));
            // The fourth time nothing comes down.
            Assert.Equal(Math.Min(shakes, 3), anna.Do(() => DataManager.Instance.appleNum + DataManager.Instance.bugNum));
        }
        Assert.False(anna.Do(() => GameManager.Instance.CheckCanInteractiveTreeAndNotice(Tree)));

        var held = anna.Do(() => DataManager.Instance.appleNum);
        for (var i = 0; i <= held; i++)
        {
            anna.Do(() => GameService.Instance.SendPlayerGift(ben.Uid, Apple, 1));
            park.Run(0.5);
        }
        Assert.Equal((0, held), (anna.Do(() => DataManager.Instance.appleNum), ben.Do(() => DataManager.Instance.appleNum)));
        park.Leave(ben);
        ben = park.Join("ben");
        Assert.Equal(held, ben.Do(() => DataManager.Instance.appleNum));

        park.Wait(30);
        Assert.Equal(1, Apples(ben));
        Assert.True(anna.Do(() => GameManager.Instance.CheckCanInteractiveTreeAndNotice(Tree)));
    }

    [Fact]
    public void Who_clicks_on_an_apple_shakes_its_tree()
    {
        using var park = new TestPark();
        var anna = JoinInTheWoods(park);
        anna.Do(() =>
        {
            var tree = Find(anna).Transform;
            anna.Self!.ForceSetPosition(tree.Position - tree.Forward * 5);
            CameraController.Instance!.LookForward(tree.Forward, 10);
        });
        park.Run(1);
        var seen = anna.World.Visuals.Main!.ToScreen(Find(anna).Object.FindBelow("Apple2")!.Transform.Position);
        anna.Hand.Press(new System.Numerics.Vector2(seen.X, seen.Y));
        park.RunUntil(() => Apples(anna) == 2);
    }

    [Fact]
    public void A_tree_still_gives_apples_when_the_clock_is_set_back()
    {
        using var park = new TestPark();
        var anna = JoinInTheWoods(park);
        for (var left = 2; left >= 0; left--)
        {
            anna.Do(() => GameManager.Instance.Tap(Global.TAG_TREE, Find(anna).treeCollider!.Object));
            park.RunUntil(() => Apples(anna) == left);
            park.Clock.Set -= TimeSpan.FromHours(8);
            park.Run(3);
        }
    }

    /// <summary>The next tree is nearer than the pause that one and the same tree needs.</summary>
    [Fact]
    public void Who_goes_from_tree_to_tree_gets_something_from_each()
    {
        using var park = new TestPark();
        var anna = JoinInTheWoods(park);
        foreach (var id in new[] { Tree - 1, Tree })
        {
            var tree = anna.World.FindAll<InteractiveTree>().Single(tree => tree.treeID == id);
            anna.Do(() => GameManager.Instance.Tap(Global.TAG_TREE, tree.treeCollider!.Object));
            park.RunUntil(() => anna.Do(() => tree.apples.Count(apple => apple.IsActive)) < 3);
        }
    }

    private static ParkPlayer JoinInTheWoods(TestPark park)
    {
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        park.RunUntil(() => anna.World.FindAll<InteractiveTree>().Any());
        return anna;
    }

    private static InteractiveTree Find(ParkPlayer player) => player.World.FindAll<InteractiveTree>().Single(tree => tree.treeID == Tree);

    private static int Apples(ParkPlayer player) => player.Do(() => Find(player).apples.Count(apple => apple.IsActive));
}
