namespace Client;

/// <summary>Lets the player choose who to be.</summary>
public sealed class ChooseAvatarController : UIPopWindow
{
    public SceneObject list;
    public SceneObject itemTemplate;
    public SceneObject closeButton;
    public Image preview;
    public Text previewName;

    private ArgsObject args = new();
    private int chosen;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        args = arg as ArgsObject ?? args;
        CanCloseByMask = args.canCancel;
        closeButton.IsActive = args.canCancel;
        itemTemplate.IsActive = false;
        foreach (var avatar in TableManager.Instance.GetAvatarList(row => DataManager.Instance.IsAvatarAvailable(row.ID)) ?? [])
        {
            var item = itemTemplate.CopyTo(list);
            item.IsActive = true;
            item.Get<AvatarItem>()!.InitData(avatar, Select);
        }
        Select(Util.FixAvatarID(args.currentAvatar));
    }

    public void OnClickConfirm()
    {
        args.onSelectedCallback?.Invoke(chosen);
        Close();
    }

    private void Select(int avatar)
    {
        chosen = avatar;
        if (TableManager.Instance.GetAvatarByID(avatar) is not { } row) return;
        previewName.Value = row.Name ?? "";
        Util.ShowHeadPic(preview, avatar);
        foreach (var item in list.Children) item.Get<AvatarItem>()?.SetSelected(avatar);
    }

    public sealed class ArgsObject
    {
        public bool canCancel = true;
        public int currentAvatar;
        public Action<int>? onSelectedCallback;
    }
}
