namespace Client;

/// <summary>What the round buttons open.</summary>
public sealed partial class MainUI
{
    public void OnClickMap() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.OnClickMap();

    public void OnClickManual() => UIParkGuide.OpenUIParkGuide();

    /// <summary>
    /// Whoever sits gets up by the Escape key, as it leaves any other game, and not the whole program. Whoever rides on the carousel, or
    /// is a guest beside the stage, would be refused that; they want to get off.
    /// </summary>
    public void OnClickLeave()
    {
        if (ParkDataManager.Instance.IsAtBucket) ParkDataManager.Instance.AskToLeaveBucket();
        else if (World.Input.IsDown(Key.Escape) && ParkDataManager.Instance.IsSeated) ParkDataManager.Instance.MoveInput();
        else if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is { IsPlayingCarousel: true })
            GameManager.Instance.selfPlayer?.AskToGetOff();
        else if (GameManager.Instance.selfPlayer is { IsInChair: true } guest) guest.AskToLeaveChair();
        else GameManager.Instance.ConfirmAndQuit();
    }

    public void OnClickAvatar() => UIManager.Instance.OpenPopWindow(UIDef.UIChooseAvatar, args: new ChooseAvatarController.ArgsObject
    {
        canCancel = true,
        currentAvatar = DataManager.Instance.roleData?.avatar ?? 0,
        // Also the look that is worn: another one may still be on its way.
        onSelectedCallback = GameManager.Instance.ChangeAvatar,
    });

    public void OnClickSearch() => UIManager.Instance.OpenPopWindow(UIDef.UIFindPlayer);

    public void OnClickEmoji() => UIManager.Instance.OpenPopWindow(UIDef.UISendEmoji);

    public void OnClickBarrage() => UIManager.Instance.OpenPopWindow(UIDef.UIBarrage);

    public void OnClickProps() => ChoosePropsController.Open(0);

    public void OnCameraMove(float delta) => CameraController.Instance?.Zoom(delta);

    public void OnClickHome()
    {
        if (GameManager.Instance.IsHeld) Util.ShowFlyText("当前无法进行该操作");
        else UIManager.Instance.OpenPopWindow(UIDef.UITransferScene);
    }

    public void OnClickRecharge() => RechargeManager.Instance.OfferCoins("MainUI");
}
