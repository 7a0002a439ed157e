namespace Client.Tests.MiniGames;

/// <summary>Tests that several pairs of friends can meet in the same two-player game at the same time.</summary>
public sealed class TournamentTests
{
    private const int FrameRate = 20;

    [Theory]
    [InlineData(1, 0.05)]
    [InlineData(2, 0.4)]
    public void Each_pair_plays_together(int seed, double delay)
    {
        var random = new Random(seed);
        using var park = new TestPark(residents: 12, seed, FrameRate);
        var players = Enumerable.Range(0, 8)
            .Select(number => park.Join($"friend{number}", delay * (0.5 + random.NextDouble() / 2))).ToList();
        // In the second round, each player has a different partner.
        foreach (var round in new[] { 1, 3 })
        {
            var pairs = Enumerable.Range(0, 4)
                .Select(number => (One: players[number * 2], Other: players[(number * 2 + round) % 8])).ToList();
            var evenings = pairs.ConvertAll(pair => Meet(pair.One, pair.Other, Think).GetEnumerator());
            for (var frame = 0; frame < 90 * FrameRate && evenings.Count > 0; frame++)
            {
                park.Run();
                evenings.RemoveAll(evening => evening.Current?.Invoke() != false && !evening.MoveNext());
            }
            foreach (var (one, other) in pairs)
                foreach (var player in new[] { one, other })
                    Assert.True(
                        player.Do(TestPark.IsPlaying) && Players(player).SetEquals([one.Uid, other.Uid]),
                        $"{Name(one)} and {Name(other)}, round {round}: {string.Join(" ", player.Read())}");
            foreach (var player in players) player.Do(SubGameNavigation.ReturnToPark);
            park.RunUntil(() => players.TrueForAll(player => player.Self is not null));
        }

        // Players pause for up to three seconds between their actions. The returned function tells whether the pause is over.
        Func<bool> Think()
        {
            var until = park.Clock.GetUtcNow() + TimeSpan.FromSeconds(random.NextDouble() * 3);
            return () => park.Clock.GetUtcNow() >= until;
        }
    }

    private static string Name(ParkPlayer player) => player.Do(() => DataManager.Instance.nickName);

    private static HashSet<long> Players(ParkPlayer player) =>
        [.. player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players).Where(seat => seat.IsAi == 0)
            .Select(seat => seat.User.Uid)];

    /// <summary>
    /// Lets one player invite another to a lobby and start a game. Each step returns a condition that must be met before the next step.
    /// </summary>
    private static IEnumerable<Func<bool>> Meet(ParkPlayer one, ParkPlayer other, Func<Func<bool>> think)
    {
        yield return think();
        one.Do(() => SubGameNavigation.GoTo(SubGameType.Gobang));
        yield return () => one.World.FindFirst<LobbyCompany>() is { invite.IsActiveInTree: true };
        yield return think();
        one.Do(() => one.World.FindFirst<LobbyCompany>()!.OnClickInvite());
        yield return () => FindRow() is { ask.IsInteractable: true, ask.Object.IsActiveInTree: true };
        one.Do(() => FindRow()!.OnClickAsk());
        yield return () => FindAnswer() is not null;
        yield return think();
        other.Do(() => FindAnswer()!.OnBtnClick());
        yield return () => one.Do(() => FormTeamDataManager.Instance.GetPlayerDataByUid(other.Uid)) is not null
            && other.World.FindFirst<UIFormTeam>()?.m_PrepareObj is { IsActive: true };
        foreach (var player in new[] { other, one }) player.Do(() => player.World.FindFirst<UIFormTeam>()!.OnClickPrepare());
        yield return () => one.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players.All(player => player.IsReady));
        var master = one.Do(() => FormTeamDataManager.Instance.SelfIsMaster) ? one : other;
        master.Do(() => master.World.FindFirst<UIFormTeam>()!.OnClickStart());
        yield return () => one.Do(TestPark.IsPlaying) && other.Do(TestPark.IsPlaying);

        LobbyGuestItem? FindRow() => one.World.FindAll<LobbyGuestItem>().FirstOrDefault(row => row.called.Value == Name(other));

        UIMsgSecondaryBtnItem? FindAnswer() =>
            other.World.FindAll<UIMsgSecondaryBtnItem>().FirstOrDefault(item => item.m_BtnTxt.Value == "立即前往");
    }
}
