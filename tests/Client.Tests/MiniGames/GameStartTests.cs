/*
 * Starts each mini-game with two players, runs it until somebody has the first turn, and compares
 * the texts and sounds of both clients with patterns. Sounds are recorded from right after the
 * start, but those from before the first turn are thrown away. Since either player may get the
 * first turn, the results are assigned to "first" and "second", and the names on the screens are
 * swapped if Ben begins, so that one set of expected texts fits both cases.
 */
using System.Text.RegularExpressions;
using EliminateState = DefProto.MatchThree.Types.State;
using GobangPhase = DefProto.Gobang.Types.Phase;

namespace Client.Tests.MiniGames;

/// <summary>Tests what two players see and hear when a mini-game starts.</summary>
public sealed class GameStartTests
{
    /// <summary>The expected texts are written as if Anna had the first turn. An asterisk stands for any text.</summary>
    /// <param name="seconds">Seconds between the start of the first turn and the check.</param>
    /// <param name="heardByAnna">The sounds that Anna has heard, except footsteps and card sounds.</param>
    [Theory]
    [InlineData(SubGameType.Billiard, 0.5, "*|time|head_300001|anna|time|head_300001|ben|由您开球，祝您好运|轮到你：点桌面瞄准，往左拉上面的球杆再松手",
        "*|time|head_300001|ben|time|head_300001|anna|由【anna】开球|anna的回合", "turn", "")]
    [InlineData(SubGameType.Gobang, 0.5, "time|head_300001|ben|stone-white|frame|轮到你了|time|head_300001|anna|stone-black|3D|你执黑棋，请先落子|*",
        "frame|time|head_300001|anna|stone-black|time|head_300001|ben|stone-white|3D|对方思考中……|*", "", "")]
    [InlineData(SubGameType.BombCat, 1, "*|time|head_300001|anna|*|轮到你了|抽牌|出牌|*", "*|time|head_300001|anna|*", "Prompt", "")]
    [InlineData(SubGameType.Eliminate, 5,
        "*|我方|head_300001|anna|time|❤️|100%|*|敌方|head_300001|ben|time|❤️|100%|你的回合|⏰|*|本回合步数|1|2|轮到你啦！|*",
        "敌方消除中|*|我方|head_300001|ben|time|❤️|100%|*|敌方|head_300001|anna|time|❤️|100%|敌方回合|⏰|*|本回合步数|1|2|*",
        "*Prompt", "*Prompt")]
    [InlineData(SubGameType.FindSomething, 4, "关卡1|01:2*|🔍|3|ground|*|找一找|*", "关卡1|01:2*|🔍|3|ground|*|找一找|*",
        "Time1 Time2 LooksLikeSuccess", "Time1 Time2 LooksLikeSuccess")]
    [InlineData(SubGameType.Tank, 1, "tank_1|X2|tank_2|X2|Monster|*|W A S D 移动 空格 开火|*", "tank_1|X2|tank_2|X2|Monster|*", "", "")]
    [InlineData(SubGameType.BridgeRace, 4.5, "*|收集砖块前往终点|card-chosen|🥇|anna|ben|*", "*|收集砖块前往终点|card-chosen|🥇|anna|ben|*",
        "tick begin*", "tick begin*")]
    [InlineData(SubGameType.FishIO, 3.5, "*|💚|*|row|*|head_300001|anna|head_300001|ben|*", "*|💚|*|row|*|head_300001|anna|head_300001|ben|*",
        "splash*", "splash*")]
    public void Players_see_and_hear_whose_turn_it_is_when_a_game_starts(
        SubGameType game, double seconds, string seenByAnna, string seenByBen, string heardByAnna, string heardByBen)
    {
        using var park = new TestPark();
        var players = new[] { park.Join("anna"), park.Join("ben") };
        park.Play(game, players);
        var sounds = players.Select(player => RecordSounds(player.World)).ToArray();
        var currentPlayerUid = 0L;
        // Each failed check empties the lists, so that only sounds since the start of the first
        // turn remain. The lists are cleared and not replaced, because the sound handlers keep
        // adding to the same ones.
        park.RunUntil(() =>
        {
            // Only Anna's client is asked. For games without a case of their own,
            // GetCurrentPlayerUid returns the ID of the client it runs in, so Anna counts as first
            // there and the wait ends at the first check.
            currentPlayerUid = players[0].Do(GetCurrentPlayerUid);
            if (players.Any(player => player.Uid == currentPlayerUid)) return true;
            foreach (var names in sounds) names.Clear();
            return false;
        });
        park.Run(seconds);
        var hasFirst = currentPlayerUid == players[0].Uid;
        var (first, second) = hasFirst ? (0, 1) : (1, 0);
        VisibleContent.AssertMatches(seenByAnna, DescribeScreen(first));
        VisibleContent.AssertMatches(seenByBen, DescribeScreen(second));
        // The patterns contain asterisks that could hide this text, so its absence is checked
        // separately.
        Assert.DoesNotContain("轮到你", DescribeScreen(second));
        VisibleContent.AssertMatches(heardByAnna, string.Join(' ', sounds[first]));
        VisibleContent.AssertMatches(heardByBen, string.Join(' ', sounds[second]));

        string DescribeScreen(int index)
        {
            var seen = VisibleContent.Describe(players[index].World);
            // Both names are replaced in a single pass. With two replacements in a row, "anna|ben"
            // would first become "ben|ben" and then "anna|anna", instead of "ben|anna".
            return hasFirst ? seen : Regex.Replace(seen, "anna|ben", name => name.Value == "anna" ? "ben" : "anna");
        }
    }

    /// <summary>
    /// The returned list stays live: the handler goes on adding names after this method has
    /// returned, in the order in which they are first heard.
    /// </summary>
    private static List<string> RecordSounds(World world)
    {
        var heard = new List<string>();
        world.Sounds.SoundStarted += source =>
        {
            var name = Path.GetFileNameWithoutExtension(source.Clip!.Name);
            // A repeated sound is listed once, so looping or frequent sounds don't make the result
            // depend on timing. After the list has been cleared, the same name can be added again.
            if (!Regex.IsMatch(name, "^(step_|PlayingCards)") && !heard.Contains(name)) heard.Add(name);
        };
        return heard;
    }

    /// <summary>Returns the ID of the player whose turn it is, or 0 if the first turn hasn't started.</summary>
    private static long GetCurrentPlayerUid() => SubGameManager.Instance.GetCurrentSubGame() switch
    {
        SubGameBilliard game => game.CurrentRoundState?.CurPlayerUid ?? 0,
        SubGameGobang { GobangInfo: { Phase: GobangPhase.Running } info } => info.CurrentTurnUid,
        SubGameGobang => 0,
        SubGameEliminate { SCMatchThreeInfoData: { State: EliminateState.SRunning } info } => info.CurrentPlayerUid,
        SubGameEliminate => 0,
        SubGameBombCat game => game.BombCatInfoData?.CurrentPlayerUid ?? 0,
        _ => DataManager.Instance.uid,
    };
}
