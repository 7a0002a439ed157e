using DefProto;

namespace Client;

/// <summary>The players who could come from the park into the lobby.</summary>
public sealed class UILobbyInvite : UIPopWindow<IList<HouseGameUser>>
{
    public RowList list;
    public SceneObject nobody;

    private IList<HouseGameUser> guests = [];

    /// <param name="arg">Those to choose from; none for all who are there.</param>
    protected override void OnOpened(IList<HouseGameUser>? arg)
    {
        nobody.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, SeeWhoCame);
        if (arg is not null) Show(arg);
        else GameService.Instance.FetchHouseGuests(Show);
    }

    private void Show(IList<HouseGameUser> guests)
    {
        if (!IsAlive) return;
        this.guests = guests;
        nobody.IsActive = guests.Count == 0;
        list.Show(guests.Count, (row, index) => row.Get<LobbyGuestItem>()!.SetData(guests[index]));
    }

    /// <summary>Whoever was asked and is there now should be seen.</summary>
    private void SeeWhoCame()
    {
        if (guests.Any(guest => FormTeamDataManager.Instance.GetPlayerDataByUid(guest.Uid) is not null)) Close();
    }
}
