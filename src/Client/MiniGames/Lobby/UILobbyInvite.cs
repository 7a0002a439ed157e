using DefProto;

namespace Client;

/// <summary>A window in which the player invites others to the lobby. It also shows what busy players are doing.</summary>
public sealed class UILobbyInvite : UIPopWindow<SCHouseGuestList>
{
    private const int UpdateInterval = 3000;

    public RowList list;
    public SceneObject nobody;

    private SCHouseGuestList known = new();

    public override bool AllowsSceneInvitations => true;

    /// <param name="arg">The players to show, or null to fetch them from the server.</param>
    protected override void OnOpened(SCHouseGuestList? arg)
    {
        nobody.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, OnLobbyChanged);
        if (arg is not null) Show(arg);
        else Look();
    }

    /// <summary>Updates the list every few seconds, so that the player sees when someone becomes available.</summary>
    private void Look() => GameService.Instance.FetchPlayersToInvite(guests =>
    {
        if (!IsAlive) return;
        Show(guests);
        this.RunAfter(UpdateInterval, Look);
    });

    private void Show(SCHouseGuestList playersToInvite)
    {
        known = playersToInvite;
        nobody.IsActive = playersToInvite.Guests.Count == 0;
        list.Show(
            playersToInvite.Guests,
            (row, guest) => row.Get<LobbyGuestItem>()!.SetData(
                guest, playersToInvite.Busy.TryGetValue(guest.Uid, out var game) ? game : null, playersToInvite.Asked.Contains(guest.Uid),
                IsInLobby(guest)),
            guest => guest.Uid);
    }

    private static bool IsInLobby(HouseGameUser player) => FormTeamDataManager.Instance.GetPlayerDataByUid(player.Uid) is not null;

    /// <summary>Updates the list when a listed player joins the lobby, and closes the window when all seats are taken.</summary>
    private void OnLobbyChanged()
    {
        if (!known.Guests.Any(IsInLobby)) return;
        if (FormTeamDataManager.Instance.GetHouseGameData() is { } lobby
            && lobby.Players.Count(
                player => player.IsAi == 0 || known.Guests.Any(guest => guest.Uid == player.User.Uid)) == lobby.GameData.SlotNum)
            Close();
        else Show(known);
    }
}
