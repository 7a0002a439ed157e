using DefProto;

namespace Client;

/// <summary>The players who could come into the lobby, and where the others are.</summary>
public sealed class UILobbyInvite : UIPopWindow<SCHouseGuestList>
{
    public RowList list;
    public SceneObject nobody;

    private SCHouseGuestList guests = new();

    /// <param name="arg">Those to choose from; none for all who are there.</param>
    protected override void OnOpened(SCHouseGuestList? arg)
    {
        nobody.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, SeeWhoCame);
        if (arg is not null) Show(arg);
        else GameService.Instance.FetchHouseGuests(Show);
    }

    private void Show(SCHouseGuestList guests)
    {
        if (!IsAlive) return;
        this.guests = guests;
        nobody.IsActive = guests.Guests.Count == 0;
        list.Show(guests.Guests.Count, (row, index) =>
        {
            var guest = guests.Guests[index];
            row.Get<LobbyGuestItem>()!.SetData(guest, guests.Busy.TryGetValue(guest.Uid, out var game) ? game : null);
        });
    }

    /// <summary>Whoever was asked and is there now should be seen.</summary>
    private void SeeWhoCame()
    {
        if (guests.Guests.Any(guest => FormTeamDataManager.Instance.GetPlayerDataByUid(guest.Uid) is not null)) Close();
    }
}
