using DefProto;

namespace Server.Tests;

public class SceneTests
{
    [Fact]
    public void Players_of_a_scene_see_each_other_come_walk_and_go()
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        var uid = first.Enter("阿星").User.Uid;
        second.Enter("小屿");
        var joins = first.Hear<SCPlayerJoin>("room.player.join");
        var exits = first.Hear<SCPlayerExit>("room.player.exit");
        var frames = second.Hear<SCSceneUpdate>("room.scene.update");
        var rides = second.Hear<SCFacilityStatePush>("room.facility.state_push");

        first.Join();
        Assert.Equal(2, second.Join().Players.Count);
        test.Run(0.02);
        Assert.Equal("小屿", Assert.Single(Assert.Single(joins).Players).NickName);
        Assert.Contains(2001, Assert.Single(rides).FerrisWheels.Keys);

        for (var i = 1; i <= 10; i++)
        {
            first.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new DefProto.Vector3 { X = i }, Speed = 2 } });
            test.Run(0.1);
        }
        Assert.InRange(frames.Count, 9, 11);
        Assert.Equal((uid, 10f), (frames[^1].Frame.Players[0].Uid, frames[^1].Frame.Players[0].Transform.Position.X));
        Assert.Equal(Stage.Types.State.Close, frames[^1].StageState);

        second.Link.Disconnect();
        test.Run(0.1);
        Assert.Single(exits);
    }

    [Theory]
    [InlineData("game.scene.join", "OBE-001")]
    [InlineData("room.nowhere", "OBE-003")]
    public void What_is_not_allowed_or_unknown_is_refused_at_once(string route, string code)
    {
        using var test = new TestServer();
        Assert.Equal(code, test.Connect().Refused<SCRoomSceneJoin>(route, new CSRoomSceneJoin { SceneType = "park" }));
    }
}
