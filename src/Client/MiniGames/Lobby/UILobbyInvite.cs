using DefProto;

namespace Client;

/// <summary>The players who could come from the park into the lobby.</summary>
public sealed class UILobbyInvite : UIPopWindow<IList<HouseGameUser>>
{
    public RowList list;
    public SceneObject nobody;

    /// <param name="arg">Those to choose from; none for all who are there.</param>
    protected override void OnOpened(IList<HouseGameUser>? arg)
    {
        nobody.IsActive = false;
        if (arg is not null) Show(arg);
        else GameService.Instance.FetchHouseGuests(Show);
    }

    private void Show(IList<HouseGameUser> guests)
    {
        if (!IsAlive) return;
        nobody.IsActive = guests.Count == 0;
        list.Show(guests.Count, (row, index) => row.Get<LobbyGuestItem>()!.SetData(guests[index]));
    }
}
