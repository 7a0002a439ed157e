/*
 * Builds one row per player from a hidden template when it opens, and reports the selected row's
 * player when it closes. The rows are kept in a list, because their toggles are the only record of
 * the choice.
 */
namespace Client;

/// <summary>A window in which the player chooses someone from the current game.</summary>
public sealed class SubGamePlayerSelectPanel : UIPopWindow<SubGamePlayerSelectPanel.PlayerSelectData>
{
    public SubGamePlayerItem itemTemplate;

    private readonly List<SubGamePlayerItem> items = [];
    private PlayerSelectData? data;

    protected override void OnOpened(PlayerSelectData? arg)
    {
        data = arg;
        var template = itemTemplate.Object;
        // The template itself must not show up as a row, so it is hidden and each copy is
        // activated separately.
        template.IsActive = false;
        foreach (var player in data?.PlayerInfoList ?? [])
        {
            var copy = template.CopyTo(template.Parent);
            copy.IsActive = true;
            var item = copy.Get<SubGamePlayerItem>()!;
            item.SetData(player.Url, player.Name, player.Uid, null);
            items.Add(item);
        }
        // Preselects the first player, so that closing without a click still reports someone. With
        // an empty list nothing is selected and SelectCallBack isn't called.
        items.FirstOrDefault()?.SetToggleState(true);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        if (items.Find(item => item.IsSelect())?.PlayerInfo is { } chosen) data?.SelectCallBack?.Invoke(chosen);
    }

    public void OnClickConfirm() => Close();

    public sealed class PlayerInfo
    {
        public string Url = "";
        public string Name = "";
        public long Uid;
    }

    public sealed class PlayerSelectData
    {
        public Action<PlayerInfo>? SelectCallBack;
        public List<PlayerInfo> PlayerInfoList = [];
    }
}
