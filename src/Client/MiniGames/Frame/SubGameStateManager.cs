namespace Client;

/// <summary>
/// Tells the host app, the program around the game, when the client and a mini-game have loaded. Each message is sent once per mini-game.
/// </summary>
public sealed class SubGameStateManager : Singleton<SubGameStateManager>, IOnClear
{
    private bool AlreadyCallVeldLoadSuccess;
    private bool AlreadyCallGameLoadSuccess;

    public override bool HandleBySelf => true;

    public void Init() => ClearCurrentSubGameState();

    public void OnSubGameChange() => ClearCurrentSubGameState();

    public void ClearCurrentSubGameState() => AlreadyCallVeldLoadSuccess = AlreadyCallGameLoadSuccess = false;

    public void CallAndroidVeldLoadSuccess()
    {
        if (AlreadyCallVeldLoadSuccess) return;
        PlatformCompatManager.Instance.gameRoomManager.OnVeldLoading();
        AlreadyCallVeldLoadSuccess = true;
    }

    public void CallAndroidSubGameLoadSuccess()
    {
        if (AlreadyCallGameLoadSuccess) return;
        PlatformCompatManager.Instance.gameRoomManager.OnGameLoadSuccess();
        AlreadyCallGameLoadSuccess = true;
    }

    public void OnClear() { }
}
