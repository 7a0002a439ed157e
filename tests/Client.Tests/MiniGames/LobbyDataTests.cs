/*
 * Feeds hand-made SCHouseGameUpdate messages straight into FormTeamDataManager and checks what the
 * client makes of them. CreateUpdate builds the messages, and the tests read the result from the
 * manager, an event listener or the client's world. xUnit constructs the class anew for each case,
 * so every case gets its own TestClient, which Dispose ends.
 */
using DefProto;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class LobbyDataTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    /// <summary>
    /// The partner sits half the seats away: with four seats, seat 3 belongs to seat 1. Three seats
    /// allow no pairs, which -1 stands for.
    /// </summary>
    [Theory]
    [InlineData(2, 1, 0)]
    [InlineData(4, 0, 2)]
    [InlineData(4, 3, 1)]
    [InlineData(3, 1, -1)]
    public void Partner_is_determined_by_the_seats_in_the_lobby(int seatCount, int ownSeat, int partnerSeat)
    {
        // CreateUpdate gives seat n the uid n + 1, so this makes the client the player in ownSeat.
        DataManager.Instance.uid = ownSeat + 1;
        var lobby = FormTeamDataManager.Instance;
        lobby.SetSCHouseGameUpdate(CreateUpdate(Phase.Ready, seatCount));
        Assert.Equal(partnerSeat, lobby.GetPartner()?.SlotId ?? -1);
        Assert.Equal(seatCount - (partnerSeat < 0 ? 1 : 2), lobby.GetOthers().Count);
    }

    [Fact]
    public void Lobby_update_replaces_the_players_own_state()
    {
        // Matches the account of seat 1.
        HostAppInfo.Instance.account = "1";
        var lobby = FormTeamDataManager.Instance;
        var seen = new List<(bool Master, bool Team, bool Ready, bool Game)>();
        EventDispatcher.Instance.AddListener(
            EventType.FormTeamDataUpdate, () => seen.Add((lobby.SelfIsMaster, lobby.SelfIsInTeam, lobby.ParkourIsReady, lobby.IsInGame)));
        var gaming = CreateUpdate(Phase.Gaming, 2);
        gaming.Players[1].IsMaster = gaming.Players[1].IsReady = true;
        lobby.SetSCHouseGameUpdate(gaming);
        // The null message must raise no event, hence two entries for three calls.
        lobby.SetSCHouseGameUpdate(null);
        // Seat 1 is gone, so the flags must all fall back to false.
        lobby.SetSCHouseGameUpdate(CreateUpdate(Phase.Ready, 1));
        Assert.Equal([(true, true, true, true), (false, false, false, false)], seen);
        Assert.Equal(gaming.GameData.Uid, lobby.GameUid);
    }

    [Theory]
    [InlineData(5, false)]
    [InlineData(6, true)]
    public void Result_window_closes_when_the_next_round_starts_in_the_same_scene(long nextSceneUid, bool staysOpen)
    {
        var lobby = FormTeamDataManager.Instance;
        // Scene 5 closes the window; scene 6 leaves it open.
        lobby.EnteredSceneUid = 5;
        lobby.SetSCHouseGameUpdate(CreateUpdate(Phase.Gaming, 2));
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUILose);
        lobby.SetSCHouseGameUpdate(CreateUpdate(Phase.Settlement, 2));
        client.Run(1);
        Assert.NotNull(client.World.FindFirst<RoundEnding>());
        var next = CreateUpdate(Phase.Gaming, 2);
        (next.GameData.Uid, next.GameData.SceneUid) = (78, nextSceneUid);
        lobby.SetSCHouseGameUpdate(next);
        client.Run(1);
        Assert.Equal(staysOpen, client.World.FindFirst<RoundEnding>() is not null);
    }

    private static SCHouseGameUpdate CreateUpdate(Phase phase, int seatCount)
    {
        var update = new SCHouseGameUpdate { GameData = new HouseGame { Uid = 77, Phase = phase, SlotNum = seatCount } };
        for (var seat = 0; seat < seatCount; seat++)
            update.Players.Add(new HouseGamePlayer { SlotId = seat, User = new HouseGameUser { Uid = seat + 1, Account = $"{seat}" } });
        return update;
    }
}
