namespace Client;

/// <summary>Lets the player choose who receives a gift.</summary>
public sealed class ChoosePlayerController : UISubPopWindow<ChoosePlayerController.Arg>
{
    public RowList list;

    private readonly List<ChoosePlayerItemController> itemList = [];
    private ChoosePlayerItemController? selected;
    private Arg? args;

    protected override void OnOpened(Arg? arg)
    {
        args = arg;
        var players = (args?.GetPlayers() ?? []).Where(player => !player.isSelf).ToList();
        list.Show(players, (row, player) =>
        {
            var item = row.Get<ChoosePlayerItemController>()!;
            var data = player.playerData;
            item.InitData(this, new RoleData { uid = data.uid, avatar = data.avatar, nick_name = data.nick_name });
            itemList.Add(item);
            // Highlight the previous choice. It stays valid if the player presses OK without choosing someone else.
            item.SetHighlighted(args!.DefaultSelected == data.uid);
        });
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, ChangeAvatar);
    }

    public void Select(ChoosePlayerItemController item)
    {
        selected = item;
        foreach (var other in itemList) other.SetHighlighted(other == item);
    }

    public void OnClickOk()
    {
        args?.ChoosePlayer(selected?.roleData);
        Close();
    }

    private void ChangeAvatar(RoleData role)
    {
        foreach (var item in itemList) item.UpdateRoleData(role);
    }

    /// <param name="ChoosePlayer">Receives the chosen player, or null if the player has made no new choice.</param>
    /// <param name="DefaultSelected">The uid of the player who is highlighted at first, or 0 for none.</param>
    public sealed record Arg(Action<RoleData?> ChoosePlayer, Func<List<Player>> GetPlayers, long DefaultSelected);
}
