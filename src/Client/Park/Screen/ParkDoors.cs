/*
 * Drives the five park buttons from the state of the host app. ShowAvailableButtons reads that
 * state and decides which buttons are visible, at the start and again after the park has been
 * opened or its admission rule changed. Opening runs as a task, and its continuation goes back to
 * the main thread before it touches buttons or message boxes. Both the copy button and the box
 * shown after opening end in CopyAddress.
 */
namespace Client;

/// <summary>Buttons for opening the player's own park, keeping only friends there, visiting a friend's park, and returning home.</summary>
public sealed class ParkDoors : Component
{
    private const string CopyText = "复制地址";

    public SceneObject open;
    public SceneObject copy;
    public SceneObject friendsOnly;
    public SceneObject everyone;
    public SceneObject home;

    private static IHostApp Host => ClientSettings.Current.HostApp;

    public void OnClickOpen()
    {
        // Hidden at once, so that a second click can't start another opening while the task runs.
        // ShowAvailableButtons brings it back if the host can still open the park, for example
        // after a failure.
        open.IsActive = false;
        var (host, frames) = (Host, PlatformCompatManager.Instance.mainThreadWorker);
        host.OpenParkToFriends().ContinueWith(opening => frames.RunOnMainThread(() =>
        {
            // The buttons may be gone when the task ends. The message box doesn't depend on them,
            // so the result is shown anyway.
            if (IsAlive) ShowAvailableButtons();
            // This check must come first, because reading Result of a faulted task throws.
            if (opening.IsFaulted) UIManager.Instance.ShowMsgBox(opening.Exception.InnerException!.Message, "好的");
            else UIManager.Instance.ShowMsgBox(opening.Result, host.AddressForFriends is null ? "好的" : $"{CopyText}|好的", button =>
            {
                // Without an address the box has only one button, which is also number 0.
                // CopyAddress returns early in that case.
                if (button is 0) CopyAddress();
            });
        }));
    }

    public void OnClickCopy() => CopyAddress();

    public void OnClickFriendsOnly() => UIManager.Instance.ShowMsgBox(
        "有人捣乱，又不知道是谁？\n不是你好友的人都会离开，要你放行才能再来。", "算了|只留朋友", button =>
        {
            if (button is 1) AdmitOnlyFriends(true);
        });

    public void OnClickEveryone() => AdmitOnlyFriends(false);

    public void OnClickVisit() => UIManager.Instance.ShowSubPopWindow(UIDef.UIVisitPark);

    public void OnClickHome() => GameManager.Instance.LeavePark(ParkConnection.ReturnToOwnPark);

    protected override void OnStart() => ShowAvailableButtons();

    private static void CopyAddress()
    {
        if (Host.AddressForFriends is not { } address) return;
        // Without an IPv6 address there is nothing to choose between, so the question is skipped.
        if (Host.IPv6AddressForFriends is not { } farAddress) CopyNearAddress();
        else
        {
            UIManager.Instance.ShowMsgBox("朋友和你在同一个网络吗？", "在同一个网络|在别处", button =>
            {
                if (button is 0) CopyNearAddress();
                else Copy(farAddress, "IPv6地址已复制，发给朋友试试吧");
            });
        }

        void CopyNearAddress() =>
            Copy(address, ParkAddress.FindIn(address)!.IsLocalNetwork ? "地址已复制，发给同一个网络的朋友吧" : "地址已复制，发给朋友吧");

        static void Copy(string text, string message)
        {
            World.Current.Input.CopyToClipboard?.Invoke(text);
            Util.ShowFlyText(message);
        }
    }

    private void AdmitOnlyFriends(bool isFriendsOnly)
    {
        // Must be set before the buttons are refreshed, because they read it back from the host.
        Host.AdmitsOnlyFriends = isFriendsOnly;
        if (IsAlive) ShowAvailableButtons();
        Util.ShowFlyText(isFriendsOnly ? "现在只接待朋友了。想让谁回来，点💌" : "现在谁都可以进来了");
    }

    private void ShowAvailableButtons()
    {
        // Open means that this host runs the park and can't open it any further. At most one of
        // friendsOnly and everyone is visible.
        var isOpen = Host is { RunsPark: true, CanOpenPark: false };
        open.IsActive = Host.CanOpenPark;
        copy.IsActive = Host.AddressForFriends is not null;
        friendsOnly.IsActive = isOpen && !Host.AdmitsOnlyFriends;
        everyone.IsActive = isOpen && Host.AdmitsOnlyFriends;
        home.IsActive = ParkConnection.IsVisitingFriend;
    }
}
