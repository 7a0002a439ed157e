using DefProto;

namespace Server.Tests;

public sealed class ContestOrderTests
{
    /// <summary>Each evening some are played, so that any of them may be the last.</summary>
    [Fact]
    public void No_two_evenings_begin_with_the_same_contest()
    {
        var folder = Directory.CreateTempSubdirectory();
        var first = new List<int>();
        for (var evening = 0; evening < 4; evening++)
        {
            using var test = new TestServer(folder.FullName, TestServer.Usual.AddDays(evening));
            var kinds = test.Park.Get<Contests>().Kinds.ToList();
            var anna = test.Connect();
            anna.Enter("Anna");
            anna.Join("main");
            test.Run(0.5);
            anna.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
            test.Run(0.5);
            var board = anna.Ask<SCRoomSceneNotice>("room.scene.notice", new CSRoomSceneNotice()).Content;
            first.Add(kinds.FindIndex(kind => board.Contains($"下一场是{kind.Name}", StringComparison.Ordinal)));
            for (var played = 0; played <= evening; played++)
            {
                var kind = kinds[(first[^1] + played) % kinds.Count].Type;
                foreach (var (phase, type) in new[] { (Game.Types.Event.Ready, kind), (Game.Types.Event.End, Game.Types.Type.Unknown) })
                    anna.Ask<SCGameControl>("room.game.control", new CSGameControl { GameEvent = phase, GameType = type });
            }
        }
        folder.Delete(recursive: true);
        Assert.DoesNotContain(-1, first);
        Assert.All(first.Zip(first[1..]), pair => Assert.NotEqual(pair.First, pair.Second));
    }
}
