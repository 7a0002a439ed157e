/*
 * Lists the avatars that a task offers and claims the one that the player picks. OnOpened builds
 * the rows, a click on a row comes back through SelectAvatarItem, and OnConfirm sends the claim
 * for the current selection. In a preview the confirm button is hidden.
 */
namespace Client;

/// <summary>The window in which the player chooses an avatar as the prize for a task in the guide book.</summary>
public sealed class GuidePrizesChooseController : UISubPopWindow<GuidePrizesChooseController.ArgsObject>
{
    public RowList list;
    public SceneObject BtnUse;
    public Text textStay;

    private readonly List<GuidePrizesItemController> itemList = [];
    private GuidePrizesItemController? currentSelect;
    private ArgsObject args = new();

    protected override void OnOpened(ArgsObject? arg)
    {
        // Without an argument the earlier args stay, which at first means task 0 and no preview.
        args = arg ?? args;
        InitTable();
        BtnUse.IsActive = !args.isPreview;
        EventDispatcher.Instance.AddListener(EventType.AvatarDataChanged, AvatarDataChanged);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "park_guide_reward"));
    }

    public void SelectAvatarItem(GuidePrizesItemController item)
    {
        // Deselect before selecting, so that a second click on the same item leaves it marked.
        currentSelect?.Deselect();
        currentSelect = item;
        item.Select();
        ShowValidDays([item.GetAvatarID()]);
    }

    public void OnConfirm()
    {
        if (currentSelect is not { } chosen)
        {
            Util.ShowFlyText("请先选中形象");
            return;
        }
        // The avatar changes only when the reply arrives, but the tracking and Close below don't
        // wait for it.
        GameService.Instance.ParkGuideFacilityTaskClaim(args.taskId, chosen.GetAvatarID(), () =>
        {
            Util.ShowFlyText("礼物已发放");
            SoundManager.Instance.Play("prize");
            GameManager.Instance.ChangeAvatar(chosen.GetAvatarID());
        });
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_PARK_GUIDE_REWARD, ("task_id", args.taskId), ("reward_id", chosen.GetAvatarID()));
        Close();
    }

    private void InitTable()
    {
        // An unknown task gives an empty list, and OfType drops ids without a table row. True
        // sorts after false, so the descending order puts available avatars first, and each group
        // is then sorted by ID.
        var prizes = (ParkDataManager.Instance.GetParkGuideTask(args.taskId)?.RewardSkinList ?? [])
            .Select(TableManager.Instance.GetItemByID).OfType<TableItem>()
            .OrderByDescending(row => DataManager.Instance.IsAvatarAvailable(row.ID)).ThenBy(row => row.ID).ToList();
        // Until an item is selected, the text covers the durations of all prizes.
        ShowValidDays(prizes.Select(row => row.ID));
        list.Show(prizes, (row, prize) =>
        {
            var item = row.Get<GuidePrizesItemController>()!;
            item.InitData(prize);
            itemList.Add(item);
        });
    }

    private void ShowValidDays(IEnumerable<int> avatarIds)
    {
        // ValidTime is in seconds, and Days drops the remainder, so 90000 counts as 1 day. Avatars
        // valid for 7, 3 and 7 days leave 3 and 7, which are shown as "3或7".
        var days = avatarIds.Select(TableManager.Instance.GetAvatarByID).OfType<TableAvatar>()
            .Select(avatar => TimeSpan.FromSeconds(avatar.ValidTime).Days).Distinct().Order().ToList();
        textStay.Value = days.Count > 0 ? $"选好马上换上，能穿{string.Join('或', days)}天" : "";
    }

    private void AvatarDataChanged()
    {
        foreach (var item in itemList) item.UpdateInfo();
    }

    public sealed class ArgsObject
    {
        public int taskId;

        /// <summary>Whether the player can only look at the avatars, without choosing one.</summary>
        public bool isPreview;
    }
}
