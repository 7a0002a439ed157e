using System.Net;
using System.Net.Sockets;
using System.Text.Json;
using DefProto;
using Platform;

namespace Client;

/// <summary>Helps players who can't reach a park, or have lost the connection to it.</summary>
public static class ParkConnection
{
    private const string Home = "回自己的乐园";
    private const string OtherBuildHere = "这台电脑上已经开着另一个版本的乐园。请关掉那个窗口，再重新打开游戏。";

    /// <summary>Seconds before the next attempt to reach a friend's park, so that the player has time to read what went wrong.</summary>
    private const float RetryTime = 5;

    /// <summary>Seconds between checks whether a closed park is open again.</summary>
    private const float CheckInterval = 2;

    /// <summary>Seconds between the first few checks, because some owners reopen their park at once.</summary>
    private const float FirstCheckInterval = 0.5f;
    private const int FirstCheckCount = 10;

    /// <summary>Milliseconds between attempts to log in while the player waits for their turn.</summary>
    private const int LoginInterval = 200;

    private static IHostApp HostApp => ClientSettings.Current.HostApp;

    /// <summary>The setting for the park that the player is visiting. It is cleared when they return to their own park.</summary>
    private const string VisitKey = "visit";

    public static bool IsVisitingFriend => HostApp.VisitedPark is not null;

    /// <summary>Whether the park runs in another program, either on a friend's computer or in another window.</summary>
    public static bool IsRemotePark => !HostApp.RunsPark;

    /// <summary>Returns a text that tells the player why a friend's park can't be reached, and what they can do.</summary>
    public static string ExplainConnectionProblem(Exception? problem, ParkAddress park)
    {
        for (var cause = problem; cause is not null; cause = cause.InnerException)
        {
            switch (cause)
            {
                case SocketException { SocketErrorCode: SocketError.HostNotFound or SocketError.NoData or SocketError.TryAgain }:
                    return $"找不到 {park}，请检查地址有没有写错。";
                case HttpRequestException { StatusCode: HttpStatusCode.NotFound } or NoAnswerException:
                    return $"{park} 的乐园是另一个版本，请和朋友更新到同一个版本。";
                case JsonException or InvalidDataException: return $"{park} 的乐园发来的内容不对，没法进去。";
            }
        }
        return park.IsLocalNetwork
            ? $"连不上 {park}。在朋友家：请TA看看乐园开放了没有、地址变了没有、防火墙放行了没有。在别处：要填TA路由器的公网地址。"
            : park.Host.Contains(':')
            ? $"连不上 {park}。你或朋友的网络可能用不了 IPv6，请朋友换成公网 IP 或内网穿透的地址。"
            : HostApp.AddressForFriends is not null
            // Owners can test their own public address in this way, but some routers don't let them reach it.
            ? $"连不上 {park}。路由器转发端口 {park.Port} 了没有？如果这是你自己的公网地址，有些路由器从家里连不上，请朋友试试。"
            : $"连不上 {park}。请朋友看看：乐园开放了没有，地址变了没有，端口转发或内网穿透还通不通。";
    }

    /// <summary>Returns a text that tells the player why a park's content can't be downloaded.</summary>
    /// <param name="defaultText">The text for the player's own park.</param>
    public static string ExplainDownloadProblem(string defaultText) =>
        DownloadManager.Instance.HasSavingFailed ? "游戏内容保存失败，请检查磁盘空间后重试。"
            : IsVisitingFriend ? ExplainConnectionProblem(ResourceManager.Instance.RemoteVersionProblem, HostApp.VisitedPark!)
            : IsRemotePark ? "打开乐园的那个窗口关掉了。等它重新打开，你就会自动回来。"
            : defaultText;

    /// <summary>Tries again after a pause, if the player is still waiting to enter the park.</summary>
    public static System.Collections.IEnumerator RetryAfterPause(Func<bool> isWaiting, Action retry)
    {
        yield return Wait.Seconds(RetryTime);
        if (isWaiting()) retry();
    }

    /// <summary>Warns the player that the park runs a different version of the game.</summary>
    public static void WarnAboutOtherVersion(Action onContinue)
    {
        const string GoOn = "继续进入";
        if (IsVisitingFriend)
            Show($"{HostApp.VisitedPark} 的乐园和你的游戏不是同一个版本，有些窗口可能打不开。最好和朋友更新到同一个版本。", Home, ReturnToOwnPark, GoOn, onContinue);
        else UIManager.Instance.ShowMsgBox(OtherBuildHere, GoOn, _ => onContinue());
    }

    /// <summary>Asks the player what to do when a connection has failed or ended.</summary>
    /// <param name="canRetry">True if the game couldn't connect, or false if it has lost an existing connection.</param>
    /// <param name="leave">Runs if the player chooses to leave.</param>
    /// <param name="restart">Enters the park or mini-game again.</param>
    public static void AskAfterDisconnect(bool canRetry, Action leave, Action restart)
    {
        var service = GameService.Instance;
        var open = World.Current.FindAll<UIMsgBox>();
        if (canRetry && IsVisitingFriend && service.ConnectionProblem is not ServerChangedException)
        {
            // Keep the question if it is already open, because the player may be about to answer it.
            AskWhileReconnecting(open.FirstOrDefault(box => !box.m_IsClose && box.Get<AutoClose>() is not null));
            return;
        }
        // Close all other messages, because they may also ask the player to leave.
        foreach (var before in open) Util.DestroySceneObject(before);
        if (canRetry && service.ConnectionProblem is ServerChangedException changed)
        {
            Show("这座乐园和上次的不一样了。仍要进入？", "进入", () =>
            {
                changed.TrustNewCertificate();
                service.ConnectServer();
            }, Home, ReturnToOwnPark);
        }
        else if (canRetry)
        {
            var isOther = service.ConnectionProblem is NoAnswerException;
            UIManager.Instance.ShowMsgBox(
                isOther ? OtherBuildHere : "网络异常，请保持网络通畅后重试。",
                "重试", _ => service.ConnectServer());
        }
        else if (IsRemotePark || service.FarewellMessage is not null)
        {
            var farewell = service.FarewellMessage;
            var text = farewell is null && IsVisitingFriend
                ? "和朋友乐园的连接断了，恢复后会自动回去。等了很久还不行，就问问朋友：地址是不是变了？"
                : $"{farewell ?? "网络异常，请保持网络通畅后重新进入"}。";
            var (way, go) = IsVisitingFriend ? (Home, ReturnToOwnPark) : ("离开", leave);
            var box = Show(text, way, go, "重新进入", BeginAgain);
            box?.StartRoutine(ReturnWhenParkReopens(farewell is null ? null : box.buttons[1], BeginAgain));
        }
        else
        {
            UIManager.Instance.ShowMsgBox("网络异常，请保持网络通畅后重新进入。", "离开", _ => leave());
        }

        void BeginAgain()
        {
            // The content may have changed while the park was closed.
            ResourceManager.Instance.ForgetRemoteVersionConfig();
            restart();
        }
    }

    /// <summary>Tells a new player that they have to wait until it's their turn, and keeps trying to log in.</summary>
    public static void WaitForTurn(Action logIn)
    {
        const string Text = "从你这里新来的人太多了，正在排队。轮到你，就会自动进去。";
        var service = GameService.Instance;
        var notice = World.Current.FindAll<UIMsgBox>().FirstOrDefault(box => !box.m_IsClose && box.txtContent.Value == Text);
        if (notice is null)
        {
            notice = UIManager.Instance.ShowMsgBox(Text, Home, _ => ReturnToOwnPark());
            AutoClose.When(notice, () => service.IsLogin);
        }
        notice?.RunAfter(LoginInterval, () =>
        {
            if (service.ConnectOk && !notice.m_IsClose) logIn();
        });
    }

    /// <summary>Asks the player what to do, and keeps trying to connect in the meantime.</summary>
    /// <param name="question">The question, if it is already open.</param>
    private static void AskWhileReconnecting(UIMsgBox? question)
    {
        var service = GameService.Instance;
        var text = ExplainConnectionProblem(service.ConnectionProblem, HostApp.VisitedPark!);
        if (question is not null) question.txtContent.Value = text;
        else if ((question = Show(text, Home, ReturnToOwnPark, "重试", service.ConnectServer)) is not null)
        {
            // Keep this window when all others are removed, so that it doesn't vanish during a click.
            question.DontAutoDestroy = true;
            AutoClose.When(question, () => !question.m_IsClose && service.ConnectOk && World.Current.Input.Touches.Count == 0);
        }
        question?.StartRoutine(RetryAfterPause(() => !service.ConnectOk, service.ConnectServer));
    }

    public static void ReturnToOwnPark()
    {
        ClientSettings.Preferences.Set(VisitKey, "");
        HostApp.ReturnToOwnPark();
    }

    /// <summary>If the game was closed while the player was visiting a friend's park, asks whether they want to go back there.</summary>
    public static void OfferReturnToLastVisit()
    {
        var last = ParkAddress.FindIn(ClientSettings.Preferences.Get(VisitKey) ?? "");
        ClientSettings.Preferences.Set(VisitKey, $"{HostApp.VisitedPark}");
        if (IsVisitingFriend || last is null) return;
        GameManager.Instance.StartRoutine(UIVisitPark.FindPark(last, (reached, _) =>
        {
            // Don't ask if the friend's park is closed now.
            if (reached is not null && HostApp.GetMessageIfOwnPark(reached, last) is null)
                Show($"你上次在 {last} 的乐园里，那里还开着。要回去吗？", "留在这里", () => { }, "回去", GoBack);
        }));

        void GoBack() => GameManager.Instance.LeavePark(() => HostApp.VisitPark(last));
    }

    /// <summary>Tells the player why they have to leave. Visitors then return to their own park.</summary>
    /// <param name="leave">Called instead if the player isn't visiting a friend's park. It must show the text and leave.</param>
    public static void ShowReasonAndLeave(string text, Action leave)
    {
        if (IsVisitingFriend) UIManager.Instance.ShowMsgBox(text, Home, _ => ReturnToOwnPark());
        else leave();
    }

    /// <summary>Enters a park again as soon as it has closed and reopened.</summary>
    /// <param name="returnButton">The button for entering the park again, which is disabled while the park is closed. Null if the park
    /// hasn't said why the connection ended.</param>
    private static System.Collections.IEnumerator ReturnWhenParkReopens(Button? returnButton, Action restart)
    {
        var resources = ResourceManager.Instance;
        var wasClosed = returnButton is null;
        for (var checks = 0; ; checks++)
        {
            yield return Wait.Seconds(returnButton is not null && checks < FirstCheckCount ? FirstCheckInterval : CheckInterval);
            resources.ForgetRemoteVersionConfig();
            for (var load = resources.LoadRemoteVersionConfig(); load.MoveNext();) yield return load.Current;
            if (resources.remoteBundleQuery is not null)
            {
                if (wasClosed) break;
                continue;
            }
            wasClosed = true;
            returnButton?.IsInteractable = false;
        }
        restart();
    }

    private static UIMsgBox? Show(string text, string firstLabel, Action onFirst, string secondLabel, Action onSecond) =>
        UIManager.Instance.ShowMsgBox(text, $"{firstLabel}|{secondLabel}", button => (button is 0 ? onFirst : onSecond)());
}
