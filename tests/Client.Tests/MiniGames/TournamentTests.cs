/*
 * Lets eight friends on delayed connections invite each other in pairs to the same game at the
 * same time, and checks that each pair ends up playing together with no other human. InviteAndPlay
 * is an iterator that does one step for a pair and yields a condition to wait for. The test's loop
 * runs a frame and resumes each iterator whose condition is met, so the four meetings overlap.
 * Pauses from a seeded random generator vary how they overlap.
 */
namespace Client.Tests.MiniGames;

public sealed class TournamentTests
{
    private const int FrameRate = 20;

    [Theory]
    [InlineData(1, 0.05)]
    [InlineData(2, 0.4)]
    public void Invited_friends_play_together_when_several_pairs_start_the_same_game(int seed, double delay)
    {
        var random = new Random(seed);
        using var park = new TestPark(residents: 12, seed, FrameRate);
        // Each friend gets between half and all of the given delay, for example 0.2 to 0.4.
        var players = Enumerable.Range(0, 8)
            .Select(number => park.Join($"friend{number}", delay * (0.5 + random.NextDouble() / 2))).ToList();
        // Play two rounds. In the second one, each player has a different partner.
        foreach (var round in new[] { 1, 3 })
        {
            // Round 1 pairs 0-1, 2-3, 4-5 and 6-7, round 3 pairs 0-3, 2-5, 4-7 and 6-1. The round
            // must be odd, so that an even number always meets an odd one and nobody is used
            // twice.
            var pairs = Enumerable.Range(0, 4)
                .Select(number => (One: players[number * 2], Other: players[(number * 2 + round) % 8])).ToList();
            var meetings = pairs.ConvertAll(pair => InviteAndPlay(pair.One, pair.Other, StartPause).GetEnumerator());
            // The limit is 90 seconds, or 90 * 20 = 1800 frames.
            for (var frame = 0; frame < 90 * FrameRate && meetings.Count > 0; frame++)
            {
                park.Run();
                // Current is null before the first step, and null != false lets the meeting begin.
                // While a condition returns false, MoveNext isn't called. A meeting is removed
                // when it has no steps left.
                meetings.RemoveAll(meeting => meeting.Current?.Invoke() != false && !meeting.MoveNext());
            }
            foreach (var (one, other) in pairs)
                foreach (var player in new[] { one, other })
                    Assert.True(
                        player.Do(TestPark.IsInMiniGame) && GetHumanPlayerUids(player).SetEquals([one.Uid, other.Uid]),
                        $"{GetName(one)} and {GetName(other)}, round {round}: {string.Join(" ", player.ReadTexts())}");
            foreach (var player in players) player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => players.TrueForAll(player => player.Self is not null));
        }

        // Starts a random pause of up to three seconds, and returns a function that tells whether it is over.
        Func<bool> StartPause()
        {
            // The end is fixed when the pause starts, not when it is first checked.
            var until = park.Clock.GetUtcNow() + TimeSpan.FromSeconds(random.NextDouble() * 3);
            return () => park.Clock.GetUtcNow() >= until;
        }
    }

    private static string GetName(ParkPlayer player) => player.Do(() => DataManager.Instance.nickName);

    private static HashSet<long> GetHumanPlayerUids(ParkPlayer player) =>
        [.. player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players).Where(seat => seat.IsAi == 0)
            .Select(seat => seat.User.Uid)];

    /// <summary>
    /// Makes one player invite another to a lobby and start a game. After each step, the caller has to wait until the returned condition is
    /// met.
    /// </summary>
    private static IEnumerable<Func<bool>> InviteAndPlay(ParkPlayer inviter, ParkPlayer invitee, Func<Func<bool>> startPause)
    {
        yield return startPause();
        inviter.Do(() => SubGameNavigation.GoToLobby(SubGameType.Gobang));
        yield return () => inviter.World.FindFirst<LobbyCompany>() is { invite.IsActiveInTree: true };
        yield return startPause();
        inviter.Do(() => inviter.World.FindFirst<LobbyCompany>()!.OnClickInvite());
        yield return () => FindRow() is { ask.IsInteractable: true, ask.Object.IsActiveInTree: true };
        inviter.Do(() => FindRow()!.OnClickAsk());
        yield return () => FindAnswer() is not null;
        yield return startPause();
        invitee.Do(() => FindAnswer()!.OnBtnClick());
        // Both clients must know about the visit before anyone gets ready: the inviter has the
        // guest's data, and the guest sees the button.
        yield return () => inviter.Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(invitee.Uid)) is not null
            && invitee.World.FindFirst<UIFormTeam>()?.m_PrepareObj is { IsActive: true };
        foreach (var player in new[] { invitee, inviter }) player.Do(() => player.World.FindFirst<UIFormTeam>()!.OnClickPrepare());
        yield return () => inviter.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.All(player => player.IsReady));
        // Either of them may be the master of the lobby, and the master has to start the game.
        var master = inviter.Do(() => FormTeamDataManager.Instance.SelfIsMaster) ? inviter : invitee;
        master.Do(() => master.World.FindFirst<UIFormTeam>()!.OnClickStart());
        yield return () => inviter.Do(TestPark.IsInMiniGame) && invitee.Do(TestPark.IsInMiniGame);

        // Search again at each call, because the row may not exist yet when the waiting starts.
        LobbyGuestItem? FindRow() => inviter.World.FindAll<LobbyGuestItem>().FirstOrDefault(row => row.called.Value == GetName(invitee));

        UIMsgSecondaryBtnItem? FindAnswer() =>
            invitee.World.FindAll<UIMsgSecondaryBtnItem>().FirstOrDefault(item => item.m_BtnTxt.Value == "立即前往");
    }
}
