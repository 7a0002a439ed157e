namespace Client;

/// <summary>Tells the host app, once each, that the program and the game have loaded.</summary>
public sealed partial class SubGameStateManager : Singleton<SubGameStateManager>, IOnClear
{
    private bool veldLoaded;

    public void Init() => veldLoaded = false;

    public void OnSubGameChange() => veldLoaded = false;

    public void CallAndroidVeldLoadSuccess()
    {
        if (veldLoaded) return;
        veldLoaded = true;
        PlatformCompatManager.Instance.gameRoomManager.OnVeldLoading();
    }

    public void OnClear() { }
}
