using DefProto;

namespace Client;

/// <summary>A window in which the player invites others to the lobby. It also shows what busy players are doing.</summary>
public sealed class UILobbyInvite : UIPopWindow<SCHouseGuestList>
{
    private const int TimeBetweenLooks = 3000;

    public RowList list;
    public SceneObject nobody;

    private SCHouseGuestList known = new();

    public override bool LetsOthersCall => true;

    /// <param name="arg">The players to show, or null to fetch them from the server.</param>
    protected override void OnOpened(SCHouseGuestList? arg)
    {
        nobody.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, SeeWhoCame);
        if (arg is not null) Show(arg);
        else Look();
    }

    /// <summary>Updates the list every few seconds, so that the player sees when someone becomes available.</summary>
    private void Look() => GameService.Instance.FetchHouseGuests(now =>
    {
        if (!IsAlive) return;
        Show(now);
        this.After(TimeBetweenLooks, Look);
    });

    private void Show(SCHouseGuestList now)
    {
        known = now;
        nobody.IsActive = now.Guests.Count == 0;
        list.Show(
            now.Guests,
            (row, guest) => row.Get<LobbyGuestItem>()!.SetData(
                guest, now.Busy.TryGetValue(guest.Uid, out var game) ? game : null, now.Asked.Contains(guest.Uid), IsHere(guest)),
            guest => guest.Uid);
    }

    private static bool IsHere(HouseGameUser guest) => FormTeamDataManager.Instance.GetPlayerDataByUid(guest.Uid) is not null;

    /// <summary>Updates the list when one of the listed players joins the lobby. Closes the window when all seats are taken.</summary>
    private void SeeWhoCame()
    {
        if (!known.Guests.Any(IsHere)) return;
        if (FormTeamDataManager.Instance.GetHouseGameData() is { } lobby
            && lobby.Players.Count(
                player => player.IsAi == 0 || known.Guests.Any(guest => guest.Uid == player.User.Uid)) == lobby.GameData.SlotNum)
            Close();
        else Show(known);
    }
}
