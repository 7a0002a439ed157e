using DefProto;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class LobbyDataTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(2, 1, 0)]
    [InlineData(4, 0, 2)]
    [InlineData(4, 3, 1)]
    [InlineData(3, 1, -1)]
    public void Who_plays_on_ones_side_hangs_on_the_seats(int seats, int own, int partner)
    {
        DataManager.Instance.uid = own + 1;
        var lobby = FormTeamDataManager.Instance;
        lobby.SetSCHouseGameUpdate(Update(Phase.Ready, seats));
        Assert.Equal(partner, lobby.GetPartner()?.SlotId ?? -1);
        Assert.Equal(seats - (partner < 0 ? 1 : 2), lobby.GetOthers().Count);
    }

    [Fact]
    public void An_update_replaces_what_was_known_of_the_own_player()
    {
        HostAppInfo.Instance.account = "1";
        var lobby = FormTeamDataManager.Instance;
        var seen = new List<(bool Master, bool Team, bool Ready, bool Game)>();
        EventDispatcher.Instance.AddListener(
            EventType.FormTeamDataUpdate, () => seen.Add((lobby.SelfIsMaster, lobby.SelfIsInTeam, lobby.ParkourIsReady, lobby.IsInGame)));
        var gaming = Update(Phase.Gaming, 2);
        gaming.Players[1].IsMaster = gaming.Players[1].IsReady = true;
        lobby.SetSCHouseGameUpdate(gaming);
        lobby.SetSCHouseGameUpdate(null);
        lobby.SetSCHouseGameUpdate(Update(Phase.Ready, 1));
        Assert.Equal([(true, true, true, true), (false, false, false, false)], seen);
        Assert.Equal(gaming.GameData.Uid, lobby.GameUid);
    }

    /// <summary>
    /// If the next round starts in another scene, the player isn't part of it, and still needs the buttons of the result window.
    /// </summary>
    [Theory]
    [InlineData(5, false)]
    [InlineData(6, true)]
    public void A_result_goes_when_the_next_round_begins_there(long scene, bool stays)
    {
        var lobby = FormTeamDataManager.Instance;
        lobby.EnteredSceneUid = 5;
        lobby.SetSCHouseGameUpdate(Update(Phase.Gaming, 2));
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUILose);
        lobby.SetSCHouseGameUpdate(Update(Phase.Settlement, 2));
        client.Run(1);
        Assert.NotNull(client.World.FindFirst<RoundEnding>());
        var next = Update(Phase.Gaming, 2);
        (next.GameData.Uid, next.GameData.SceneUid) = (78, scene);
        lobby.SetSCHouseGameUpdate(next);
        client.Run(1);
        Assert.Equal(stays, client.World.FindFirst<RoundEnding>() is not null);
    }

    private static SCHouseGameUpdate Update(Phase phase, int seats)
    {
        var update = new SCHouseGameUpdate { GameData = new HouseGame { Uid = 77, Phase = phase, SlotNum = seats } };
        for (var seat = 0; seat < seats; seat++)
            update.Players.Add(new HouseGamePlayer { SlotId = seat, User = new HouseGameUser { Uid = seat + 1, Account = $"{seat}" } });
        return update;
    }
}
