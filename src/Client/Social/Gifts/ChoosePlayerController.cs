namespace Client;

/// <summary>Lets the player choose one of several others.</summary>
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
            // What was chosen before is marked; only a tap chooses anew.
            item.Mark(args!.DefaultSelected == data.uid);
        });
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, ChangeAvatar);
    }

    public void Select(ChoosePlayerItemController item)
    {
        selected = item;
        foreach (var other in itemList) other.Mark(other == item);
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

    /// <param name="ChoosePlayer">Gets who was chosen, or none.</param>
    /// <param name="DefaultSelected">Who is marked at first; 0 for nobody.</param>
    public sealed record Arg(Action<RoleData?> ChoosePlayer, Func<List<Player>> GetPlayers, long DefaultSelected);
}
