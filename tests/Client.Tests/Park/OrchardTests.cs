/*
 * Players shake apples off a tree in the main scene, and the tests check the tree, the players'
 * stocks and what friends receive. Do runs code as one particular player, so the same singleton
 * expression yields Anna's or Ben's own data. Shakes start from a click on the tree or from a
 * direct service call, and their effect is awaited by counting the active apples on a client.
 * Players must have entered the scene before a tree is looked up.
 */
using System.Numerics;

namespace Client.Tests.Park;

public sealed class OrchardTests
{
    private const int Tree = 3;
    private const int Apple = 1;

    [Fact]
    public void Player_shakes_apples_off_a_tree_and_gives_them_to_a_friend()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);
        Assert.Equal(3, CountApples(ben));

        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_TREE, FindTree(anna).treeCollider!.Object));
        // The click does not shake the tree at once, so the loop starts counting only after the
        // first apple has gone.
        park.RunUntil(() => CountApples(ben) < 3);
        for (var shakes = 1; shakes <= 4; shakes++)
        {
            // The first shake was already made by the click above, so only shakes two to four are
            // sent here.
            if (shakes > 1) anna.Do(() => GameService.Instance.PlayerAction(Tree, 1));
            park.Run(0.5);
            Assert.Equal(Math.Max(3 - shakes, 0), CountApples(ben));
            // The fourth shake yields nothing, because the tree has only three apples.
            Assert.Equal(Math.Min(shakes, 3), anna.Do(() => DataManager.Instance.appleNum + DataManager.Instance.bugNum));
        }
        Assert.False(anna.Do(() => GameManager.Instance.CheckCanInteractiveTreeAndNotice(Tree)));

        var held = anna.Do(() => DataManager.Instance.appleNum);
        // Sends one gift more than she holds: with two apples there are three attempts, and the
        // last must change neither stock.
        for (var i = 0; i <= held; i++)
        {
            anna.Do(() => GameService.Instance.SendPlayerGift(ben.Uid, Apple, 1));
            park.Run(0.5);
        }
        Assert.Equal((0, held), (anna.Do(() => DataManager.Instance.appleNum), ben.Do(() => DataManager.Instance.appleNum)));
        park.CloseClient(ben);
        // Joining again with a new client shows that the received apples outlast the session.
        ben = park.Join("ben");
        Assert.Equal(held, ben.Do(() => DataManager.Instance.appleNum));

        park.Wait(30);
        // After the wait one apple has grown back, which is enough for the tree to accept shakes
        // again.
        Assert.Equal(1, CountApples(ben));
        Assert.True(anna.Do(() => GameManager.Instance.CheckCanInteractiveTreeAndNotice(Tree)));
    }

    [Fact]
    public void Tree_is_shaken_when_the_player_clicks_one_of_its_apples()
    {
        using var park = new TestPark();
        var anna = JoinInWoods(park);
        anna.Do(() =>
        {
            var tree = FindTree(anna).Transform;
            // Standing five units behind the tree along its forward direction and looking the same
            // way brings the tree into view.
            anna.Self!.ForceSetPosition(tree.Position - tree.Forward * 5);
            CameraController.Instance!.LookForward(tree.Forward, 10);
        });
        park.Run(1);
        // The screen position is only valid after the camera has moved, hence the second of
        // running before it is computed.
        var seen = anna.World.Visuals.MainCamera!.ToScreen(FindTree(anna).Object.FindBelow("Apple2")!.Transform.Position);
        anna.Hand.Press(new System.Numerics.Vector2(seen.X, seen.Y));
        park.RunUntil(() => CountApples(anna) == 2);
    }

    [Fact]
    public void Tree_still_gives_apples_when_the_clock_is_set_back()
    {
        using var park = new TestPark();
        var anna = JoinInWoods(park);
        for (var left = 2; left >= 0; left--)
        {
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_TREE, FindTree(anna).treeCollider!.Object));
            park.RunUntil(() => CountApples(anna) == left);
            // A wait measured by this clock would now last hours, so the next shake succeeds only
            // if the clock's setback does not prolong it.
            park.Clock.Offset -= TimeSpan.FromHours(8);
            // Three seconds outlast the two-second wait between shakes of the same tree.
            park.Run(3);
        }
    }

    /// <summary>The wait of two seconds between shakes applies only to the same tree.</summary>
    [Fact]
    public void Player_can_shake_two_different_trees_in_quick_succession()
    {
        using var park = new TestPark();
        var anna = JoinInWoods(park);
        foreach (var id in new[] { Tree - 1, Tree })
        {
            var tree = anna.World.FindAll<InteractiveTree>().Single(tree => tree.treeID == id);
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_TREE, tree.treeCollider!.Object));
            // The loop goes on as soon as this tree loses an apple, leaving no deliberate pause
            // before the next one.
            park.RunUntil(() => anna.Do(() => tree.apples.Count(apple => apple.IsActive)) < 3);
        }
    }

    private static ParkPlayer JoinInWoods(TestPark park)
    {
        var anna = park.Join("anna");
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(1);
        // The scene's trees may appear later than the switch, and FindTree would throw without
        // them.
        park.RunUntil(() => anna.World.FindAll<InteractiveTree>().Any());
        return anna;
    }

    /// <summary>
    /// Single throws unless exactly one tree has this number.
    /// </summary>
    private static InteractiveTree FindTree(ParkPlayer player) =>
        player.World.FindAll<InteractiveTree>().Single(tree => tree.treeID == Tree);

    /// <summary>
    /// Shaken apples remain in the collection but become inactive, so its size alone would not show
    /// what is left.
    /// </summary>
    private static int CountApples(ParkPlayer player) => player.Do(() => FindTree(player).apples.Count(apple => apple.IsActive));
}
