using DefProto;

namespace Server.Tests;

public sealed class ContestOrderTests
{
    private static readonly string[] Kinds = ["摘苹果比赛", "鬼抓人", "明星闪耀"];

    /// <summary>Each evening some are played, so that any of them may be the last.</summary>
    [Fact]
    public void No_two_evenings_begin_with_the_same_contest()
    {
        var folder = Directory.CreateTempSubdirectory();
        var first = new List<int>();
        for (var evening = 0; evening < 4; evening++)
        {
            using var test = new TestServer(folder.FullName, TestServer.Usual.AddDays(evening));
            var anna = test.Connect();
            anna.Enter("Anna");
            anna.Join("main");
            test.Run(0.5);
            anna.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
            test.Run(0.5);
            var board = anna.Ask<SCRoomSceneNotice>("room.scene.notice", new CSRoomSceneNotice()).Content;
            first.Add(Array.FindIndex(Kinds, kind => board.Contains($"下一场是{kind}", StringComparison.Ordinal)));
            for (var played = 0; played <= evening; played++)
            {
                var kind = (first[^1] + played) % Kinds.Length + 1;
                foreach (var (phase, type) in new[] { (Game.Types.Event.Ready, kind), (Game.Types.Event.End, 0) })
                    anna.Ask<SCGameControl>("room.game.control", new CSGameControl { GameEvent = phase, GameType = (Game.Types.Type)type });
            }
        }
        folder.Delete(recursive: true);
        Assert.DoesNotContain(-1, first);
        Assert.All(first.Zip(first[1..]), pair => Assert.NotEqual(pair.First, pair.Second));
    }
}
