using DefProto;

namespace Client;

/// <summary>The players who could come into the lobby, and where the others are.</summary>
public sealed class UILobbyInvite : UIPopWindow<SCHouseGuestList>
{
    private const int TimeBetweenLooks = 3000;

    public RowList list;
    public SceneObject nobody;

    private IReadOnlyList<HouseGameUser> guests = [];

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
        guests = now.Guests;
        nobody.IsActive = guests.Count == 0;
        list.Show(
            guests,
            (row, guest) => row.Get<LobbyGuestItem>()!.SetData(
                guest, now.Busy.TryGetValue(guest.Uid, out var game) ? game : null, now.Asked.Contains(guest.Uid)),
            guest => guest.Uid);
    }

    /// <summary>Whoever was asked and is there now should be seen.</summary>
    private void SeeWhoCame()
    {
        if (guests.Any(guest => FormTeamDataManager.Instance.GetPlayerDataByUid(guest.Uid) is not null)) Close();
    }
}
