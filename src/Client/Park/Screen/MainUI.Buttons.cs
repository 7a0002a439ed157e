namespace Client;

/// <summary>Handles clicks on the round buttons of the main screen.</summary>
public sealed partial class MainUI
{
    public void OnClickMap() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnClickMap();

    public void OnClickManual() => UIParkGuide.OpenUIParkGuide();

    /// <summary>
    /// Asks whether to leave the game. In a bucket game, on the carousel or on a guest chair, asks whether to leave that instead.
    /// </summary>
    public void OnClickLeave()
    {
        if (ParkDataManager.Instance.IsPlayingBucketGame) ParkDataManager.Instance.AskToLeaveBucket();
        else if (World.Input.IsDown(Key.Escape) && ParkDataManager.Instance.IsSeated) ParkDataManager.Instance.MoveInput();
        else if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is { IsPlayingCarousel: true })
            GameManager.Instance.selfPlayer?.AskToLeaveCarousel();
        else if (GameManager.Instance.selfPlayer is { IsInChair: true } guest) guest.AskToLeaveChair();
        else GameManager.Instance.ConfirmAndQuit();
    }

    public void OnClickAvatar() => UIManager.Instance.OpenPopWindow(UIDef.UIChooseAvatar, args: new ChooseAvatarController.ArgsObject
    {
        canCancel = true,
        currentAvatar = DataManager.Instance.roleData?.avatar ?? 0,
        // Send the choice even if the player already has this avatar, because another change may still be under way.
        onSelectedCallback = GameManager.Instance.ChangeAvatar,
    });

    public void OnClickSearch() => UIManager.Instance.OpenPopWindow(UIDef.UIFindPlayer);

    public void OnClickEmoji() => UIManager.Instance.OpenPopWindow(UIDef.UISendEmoji);

    public void OnClickBarrage() => UIManager.Instance.OpenPopWindow(UIDef.UIBarrage);

    public void OnClickProps() => ChoosePropsController.Open(0);

    public void OnCameraMove(float zoomDistance) => CameraController.Instance?.Zoom(zoomDistance);

    public void OnClickHome()
    {
        if (GameManager.Instance.HasTask) Util.ShowFlyText("当前无法进行该操作");
        else UIManager.Instance.OpenPopWindow(UIDef.UITransferScene);
    }

    public void OnClickRecharge() => RechargeManager.Instance.OpenRechargeWindow("MainUI");
}
