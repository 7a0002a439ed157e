/*
 * Runs the avatar window. OnOpened fills it from its arguments and the avatar table, and a click
 * on an item comes back through SelectAvatarItem, which sets currentID; the preview, buttons,
 * purchases and final callback all work from that ID. Confirming only sets isUse and closes the
 * window, and OnCloseHideBack then reports the choice. Buying and sending first go through
 * GoodsBuyConfirmController, and the service is called only once the player confirms there.
 */
using DefProto;

namespace Client;

/// <summary>A window where players choose their avatar, name and sex. They can also buy avatars for themselves and others.</summary>
public sealed class ChooseAvatarController : UIPopWindow<ChooseAvatarController.ArgsObject>
{
    public RowList list;
    public SceneObject BtnFreeUse;
    public SceneObject panelPay;
    public Text textPayOrUse;
    public Image preview;
    public Text previewName;
    public InputField _name;
    public Text sex;

    private readonly List<ChooseAvatarItemController> itemList = [];
    private ArgsObject args = new();
    private int currentID;
    private bool isUse;

    protected override void OnOpened(ArgsObject? arg)
    {
        // Without an argument the stored args stay in force; they start as cancellable, with
        // avatar 0 and no callback.
        args = arg ?? args;
        CanCloseByMask = args.canCancel;
        BtnClose?.Object.IsActive = args.canCancel;
        currentID = args.currentAvatar;
        _name.Value = DataManager.Instance.roleData?.nick_name ?? "";
        ShowSex();
        InitTable();
        EventDispatcher.Instance.AddListener(EventType.AvatarDataChanged, AvatarDataChanged);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "avatar"));
    }

    public override void OnBtnClose()
    {
        if (args.canCancel) base.OnBtnClose();
        else Util.ShowFlyText("请选择形象");
    }

    public override void OnCloseHideBack()
    {
        // The opener hears of the choice only if OnConfirm has set isUse, not when the player
        // merely cancels.
        if (isUse) args.onSelectedCallback?.Invoke(currentID);
    }

    public void OnEndEdit()
    {
        if (DataManager.Instance.roleData is not { } role) return;
        var wanted = _name.Value.Trim();
        // A name that is blank after trimming is replaced by the current one, and an unchanged
        // name sends no request.
        if (wanted.Length == 0) _name.Value = role.nick_name;
        else if (wanted != role.nick_name) GameManager.Instance.ChangeName(wanted);
    }

    public void OnClickSex()
    {
        GameManager.Instance.ChangeSex(DataManager.Instance.Sex == UserSex.UsMale ? UserSex.UsFemale : UserSex.UsMale);
        ShowSex();
    }

    public void OnConfirm()
    {
        isUse = true;
        // Calls Close directly, so confirming also works when canCancel makes OnBtnClose refuse.
        Close();
    }

    public void OnClickBuy()
    {
        if (DataManager.Instance.IsAvatarAvailable(currentID))
        {
            OnConfirm();
            return;
        }
        // The callbacks run later, when currentID may have changed, so the purchase and its
        // tracking share this copy.
        var avatar = currentID;
        GoodsBuyConfirmController.Open(avatar, needTarget: false, _ => GameService.Instance.GoodsBuy(
            avatar, 1, DefProto.Type.Erole, relation => Track(TrackPointManager.EVENT_BUY_AVATAR, avatar, relation)));
    }

    public void OnClickSend()
    {
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom)
        {
            Util.ShowFlyText("星屿游苑中才能赠送");
            return;
        }
        // The count includes the player, so one possible recipient takes at least 2 entries.
        if (VoiceRoomManager.Instance.GetMainVoiceRoomPlayerUIDList().Count < 2)
        {
            Util.ShowFlyText("加入语音后才能给同伴赠送形象哦" + RideCompanion.HowToMeetHint);
            return;
        }
        var avatar = currentID;
        GoodsBuyConfirmController.Open(avatar, needTarget: true, target =>
            GameService.Instance.GoodsBuyAndUse(avatar, 1, target, DefProto.Type.Erole, relation =>
            {
                Util.ShowFlyText("您购买的形象已发送给对方", 3);
                Track(TrackPointManager.EVENT_SEND_AVATAR, avatar, relation, target);
            }));
    }

    internal void SelectAvatarItem(ChooseAvatarItemController item)
    {
        // Must come first, because ShowFigure and UpdateBtns read currentID.
        currentID = item.GetAvatarID();
        foreach (var other in itemList) other.SetSelected(other == item);
        previewName.Value = item.GetAvatarConfig().Name ?? "";
        ShowFigure();
        // A placeholder is shown until the avatar has been downloaded.
        AvatarDownloadController.Instance.DownloadIfMissing(currentID, () =>
        {
            // The window may be gone when the download ends. ShowFigure reads currentID afresh, so
            // a late download of an earlier choice does not replace the current preview.
            if (IsAlive) ShowFigure();
        });
        UpdateBtns();
    }

    private void ShowSex() => sex.Value = DataManager.Instance.Sex == UserSex.UsMale ? "👦" : "👧";

    private void ShowFigure() => preview.Sprite = Portraits.Instance.GetFullBodyPicture(currentID) ?? Util.GetHeadPic(currentID);

    private static void Track(string eventName, int avatar, string relation, long target = 0)
    {
        var map = new Dictionary<string, string>
        {
            ["relation_id"] = relation,
            ["avatar_id"] = avatar.ToString(),
            ["scene"] = SceneMan.Instance.GetCurrentSceneType().ToString(),
        };
        if (target != 0) map["target_uid"] = target.ToString();
        if (TableManager.Instance.GetAvatarByID(avatar) is { } row) map["cost"] = row.Price.ToString();
        TrackPointManager.TrackPoint(eventName, map);
    }

    /// <summary>Lists all avatars: first those that the player has bought, then free ones, and finally those for sale.</summary>
    private void InitTable()
    {
        var data = DataManager.Instance;
        // Descending order puts true first: an available avatar priced 500 comes before an
        // available one priced 0, and both come before an unavailable one. Ties go by ID.
        var rows = (TableManager.Instance.GetAvatarList() ?? [])
            .OrderByDescending(row => data.IsAvatarAvailable(row.ID)).ThenByDescending(row => row.Price > 0).ThenBy(row => row.ID).ToList();
        itemList.Clear();
        list.Show(rows, (row, avatar) =>
        {
            var item = row.Get<ChooseAvatarItemController>()!;
            item.InitData(this, avatar);
            itemList.Add(item);
        });
        // An ID of 0 means no current avatar, so the first item is selected. Any other ID that is
        // not in the list selects nothing.
        if ((itemList.Find(item => item.GetAvatarID() == currentID) ?? (currentID == 0 ? itemList.FirstOrDefault() : null)) is { } chosen)
            SelectAvatarItem(chosen);
    }

    private void AvatarDataChanged()
    {
        foreach (var item in itemList) item.UpdateInfo();
        UpdateBtns();
    }

    internal void UpdateBtns()
    {
        // An ID without a table row counts as free, like a price of 0.
        var isFree = TableManager.Instance.GetAvatarByID(currentID) is not { Price: > 0 };
        BtnFreeUse.IsActive = isFree;
        panelPay.IsActive = !isFree;
        // Matches OnClickBuy, which uses an available avatar at once and otherwise starts a
        // purchase.
        textPayOrUse.Value = DataManager.Instance.IsAvatarAvailable(currentID) ? "使用" : "购买";
    }

    public sealed class ArgsObject
    {
        public bool canCancel = true;
        public int currentAvatar;
        public Action<int>? onSelectedCallback;
    }
}
