namespace Client.Tests.Social;

public sealed class ContestTests
{
    [Fact]
    public void Who_is_alone_picks_apples_with_the_people_of_the_woods()
    {
        using var park = new TestPark(residents: 9);
        var anna = Enter(park, "anna");
        park.RunUntil(() => anna.Do(() => DataManager.Instance.activityState) == ActivityState.Ready);
        park.RunUntil(() => Find<AppleContestInviteeItemController>(anna) is not null);
        anna.Do(Find<AppleContestInviteeItemController>(anna)!.OnClickJoin);
        park.RunUntil(() => Phase(anna) == ActivityState.Start);
        park.Run(11);
        Assert.Equal(ActivityState.Gaming, Phase(anna));

        Pick(park, anna);
        park.RunUntil(() => Own(anna)!.AppleNum + Own(anna)!.BugNum > 0);
        park.Run(110);
        Assert.All(Teams(anna), team => Assert.True(team.AppleNum > 3, $"{team}"));
        park.RunUntil(() => Phase(anna) == ActivityState.Result);
        park.RunUntil(() => anna.Window is AppleContestDetailController);
        var (first, last) = anna.Do(() => (DataManager.Instance.gameResultData!.WinnerId, DataManager.Instance.gameResultData.DefeatId));
        Assert.True(Teams(anna).Single(team => team.Id == first).AppleNum >= Teams(anna).Single(team => team.Id == last).AppleNum);

        park.Run(13);
        Assert.Equal(ActivityState.Show, Phase(anna));
        var hasLost = anna.Do(() => DataManager.Instance.selfTeamID) == last;
        Assert.Equal(hasLost, anna.Do(() => ActivityManager.Instance.SelfInPrison()));
        Assert.Equal(!hasLost, anna.Self!.IsFrozen);
        park.Run(40);
        Assert.False(anna.Self!.IsFrozen);
        Assert.False(anna.Do(() => ActivityManager.Instance.SelfInPrison()));
    }

    /// <summary>Shakes something from a tree and brings it to a basket.</summary>
    private static void Pick(TestPark park, ParkPlayer player)
    {
        player.Do(() => GameManager.Instance.Tap(Global.TAG_TREE, player.World.FindAll<InteractiveTree>().First(tree => tree.treeID == 3).treeCollider!.Object));
        park.RunUntil(() => player.Do(() => DataManager.Instance.appleNum + DataManager.Instance.bugNum) > 0);
        player.Do(() => GameManager.Instance.Tap(Global.TAG_CONTAINER, player.World.FindTagged(Global.TAG_CONTAINER).First()));
        if (player.Do(() => DataManager.Instance.bugNum) == 0) return;
        park.RunUntil(() => player.Window is AppleContestSendWormController);
        player.Do(() => player.World.FindAll<AppleContestSendWormItemController>().First(item => item.teamID != DataManager.Instance.selfTeamID).OnClickSend());
    }

    private static ActivityState Phase(ParkPlayer player) => player.Do(() => DataManager.Instance.activityState);

    private static DefProto.TeamMate? Own(ParkPlayer player) => player.Do(() => DataManager.Instance.GetSelfTeamMateInfo());

    private static List<DefProto.Team> Teams(ParkPlayer player) => player.Do(() => DataManager.Instance.GetSortedAppleTeamDataList());

    private static ParkPlayer Enter(TestPark park, string name)
    {
        var player = park.Join(name);
        player.Do(() =>
        {
            UIManager.Instance.ClearPopUpWindows();
            GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null);
        });
        park.Run(0.5);
        park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.MainScene);
        return player;
    }

    private static T? Find<T>(ParkPlayer player) where T : Component => player.Do(() => player.World.FindAll<T>().FirstOrDefault());
}
