namespace Client;

/// <summary>What the round buttons open.</summary>
public sealed partial class MainUI
{
    public void OnClickMap() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnClickMap();

    public void OnClickManual() => UIParkGuide.OpenUIParkGuide();

    public void OnClickLeave() => GameManager.Instance.ConfirmAndQuit();

    public void OnClickAvatar() => UIManager.Instance.OpenPopWindow("UI/ChooseAvatar/Prefabs/choose_avatar", args: new ChooseAvatarController.ArgsObject
    {
        canCancel = true,
        currentAvatar = DataManager.Instance.roleData?.avatar ?? 0,
        onSelectedCallback = avatar =>
        {
            if (avatar != DataManager.Instance.roleData?.avatar) GameManager.Instance.ChangeAvatar(avatar);
        },
    });

    public void OnClickSearch() => UIManager.Instance.OpenPopWindow("UI/Common/Prefabs/find_player");

    public void OnClickEmoji() => UIManager.Instance.OpenPopWindow("UI/Common/Prefabs/send_emoji");

    public void OnClickBarrage() => UIManager.Instance.OpenPopWindow("UI/Common/Prefabs/barrage_ui");

    public void OnClickProps() => ChoosePropsController.Open(0);

    public void OnCameraMove(float delta) => CameraController.Instance?.Approach(delta);

    public void OnClickHome()
    {
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && ParkDataManager.Instance.IsBanLeaveAndTrans()) Util.ShowFlyText("当前无法进行该操作");
        else UIManager.Instance.OpenPopWindow("UI/Common/Prefabs/transfer_window");
    }

    public void OnClickRecharge() =>
        UIManager.Instance.OpenPopWindow(RechargeController.Template, args: new RechargeController.Arg { source = "MainUI" });
}
