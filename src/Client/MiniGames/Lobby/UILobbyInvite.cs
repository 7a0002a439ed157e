using DefProto;

namespace Client;

/// <summary>The players who could come into the lobby, and where the others are.</summary>
public sealed class UILobbyInvite : UIPopWindow<SCHouseGuestList>
{
    private const int TimeBetweenLooks = 3000;

    public RowList list;
    public SceneObject nobody;

    private SCHouseGuestList known = new();

    public override bool LetsOthersCall => true;

    /// <param name="arg">Those to choose from; none for all who are there.</param>
    protected override void OnOpened(SCHouseGuestList? arg)
    {
        nobody.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, SeeWhoCame);
        if (arg is not null) Show(arg);
        else Look();
    }

    /// <summary>Who waits here for a friend to end their game sees when they can come.</summary>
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

    /// <summary>More may be asked until all seats are taken; then the lobby shows who is there.</summary>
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
