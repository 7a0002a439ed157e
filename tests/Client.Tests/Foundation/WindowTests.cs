/*
 * Drives the window manager through whole sequences of opening, closing and clicking, and checks
 * which window is on top, which are active and where the mask sits among its siblings. Tests act
 * through UIManager, let simulated time pass with client.Run, and read the result from UIRoot.
 * Popup windows share one layer with the mask, and message boxes have another, so the mask changes
 * its parent when the front window changes layers. How long a test runs the client matters: a
 * single frame shows the state during an animation, and AnimationTime or more shows the state
 * after it.
 */
namespace Client.Tests;

/// <summary>Tests the order of windows, the dark mask behind them, and animations that are interrupted.</summary>
public sealed class WindowTests : IDisposable
{
    /// <summary>
    /// These constants are both the paths to open and the names of the opened objects, so tests can
    /// compare them with TopWindowName.
    /// </summary>
    private const string A = UIDef.UICommonNotice;
    private const string B = UIDef.UICommonWait;
    private const string C = UIDef.UINewUserNotice;
    private const string Sub = "Assets/Test/sub.prefab";
    /// <summary>
    /// Seconds that are enough for one opening or closing animation. Replacing one window by
    /// another takes two, because the old one is hidden first.
    /// </summary>
    private const double AnimationTime = 0.3;

    private readonly TestClient client = new();
    /// <summary>
    /// Names in the order in which the close callbacks ran. OpenWindow and OpenSubWindow add to it.
    /// </summary>
    private readonly List<string> closedWindows = [];

    /// <summary>
    /// The sub-window exists only as this in-memory file, so it must be added before OpenSubWindow
    /// is called.
    /// </summary>
    public WindowTests() => client.AddFile(Sub, "<window><UISubPopWindow btnClose='#close'/></window>");

    private static UIManager Windows => UIManager.Instance;

    private static UIRoot Root => UIRoot.Instance;

    private static SceneObject Mask => Root.m_Mask.Object;

    private static string? TopWindowName => Windows.m_TopPopWindow?.Object.Name;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Newest_window_is_shown_and_older_ones_reappear_when_it_closes()
    {
        OpenWindow(A);
        client.Run(AnimationTime);
        Assert.True(Windows.m_TopPopWindow!.IsShowOver());
        OpenWindow(B);
        OpenWindow(C);
        // A stays on top while it is being hidden. C already exists but remains inactive until
        // that animation ends.
        Assert.Equal(A, TopWindowName);
        Assert.False(Windows.GetOpenedWindow(C)!.Object.IsActive);
        client.Run(AnimationTime);
        foreach (var next in new[] { C, B, A })
        {
            Assert.Equal(next, TopWindowName);
            Assert.Equal([next], GetActiveWindowNames());
            // The mask shares the layer with the windows, and index 0 puts it behind them.
            Assert.Equal(0, Mask.ChildIndex);
            Windows.m_TopPopWindow!.Close();
            client.Run(AnimationTime);
        }
        Assert.Null(TopWindowName);
        Assert.Equal([C, B, A], closedWindows);
        Assert.False(Mask.IsActive);
    }

    [Fact]
    public void Owner_is_asked_only_once_before_closing_a_park_with_guests()
    {
        Assert.False(CloseParkQuestion.TryAskBeforeClosingWindow());
        client.HostApp.Guests = ["小鹿", "小满"];
        Assert.True(CloseParkQuestion.TryAskBeforeClosingWindow());
        var question = Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>());
        Assert.Equal("小鹿、小满还在你的乐园里，你离开后乐园就会关门。确认离开？", question.txtContent.Value);
        // The first question is still open, so no second one is asked although a guest is left.
        client.HostApp.Guests = ["小满"];
        Assert.False(CloseParkQuestion.TryAskBeforeClosingWindow());

        client.Run(AnimationTime);
        // Button 1 means staying. It ends this question, so the next attempt to close has to ask
        // again.
        question.OnBtnClick(1);
        client.Run(AnimationTime);
        Assert.True(CloseParkQuestion.TryAskBeforeClosingWindow());
        client.Run(AnimationTime);
        Assert.False(client.HostApp.HasQuit);
        Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>()).OnBtnClick(0);
        client.Run(AnimationTime);
        Assert.True(client.HostApp.HasQuit);
    }

    [Fact]
    public void Park_owner_is_warned_about_their_guests_and_team_before_leaving()
    {
        client.HostApp.Guests = ["小鹿"];
        (DataManager.Instance.activityState, DataManager.Instance.selfTeamID) = (ActivityState.Ready, 1);
        GameManager.Instance.ConfirmAndQuit();
        Assert.Equal("小鹿还在你的乐园里，你离开后乐园就会关门。确认离开？", ConfirmQuestion());
        Assert.Equal("现在离开将退出队伍，是否离开？", ConfirmQuestion());

        // Confirms the only open question with button 0 and returns its text. The wait after the
        // click lets the box go away and the next question appear; otherwise the next call could
        // find the wrong number of boxes.
        string ConfirmQuestion()
        {
            client.Run(AnimationTime);
            var question = Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>());
            question.OnBtnClick(0);
            client.Run(AnimationTime);
            return question.txtContent.Value;
        }
    }

    [Fact]
    public void Window_with_nothing_to_show_closes_itself()
    {
        // OpenWindow passes an argument only to A, so this window gets null and has nothing to
        // show.
        OpenWindow(UIDef.UICpSuccess);
        client.Run(2 * AnimationTime);
        Assert.Null(TopWindowName);
    }

    [Fact]
    public void Result_window_plays_its_sound_only_once()
    {
        const string Result = "Assets/Test/result.prefab";
        client.AddFile(Result, "<window><UIPopWindow openSound='won'/></window>");
        var tunes = 0;
        client.World.Sounds.SoundStarted += source => tunes += source.Clip!.Name.EndsWith("/won", StringComparison.Ordinal) ? 1 : 0;
        OpenWindow(Result);
        client.Run(AnimationTime);
        Assert.Equal(1, tunes);
        // Covering the result window and uncovering it again shows it a second time, which must
        // not replay the sound.
        OpenWindow(B);
        client.Run(2 * AnimationTime);
        Assert.Equal(B, TopWindowName);
        Windows.m_TopPopWindow!.Close();
        client.Run(2 * AnimationTime);
        Assert.Equal((Result, 1), (TopWindowName, tunes));
    }

    [Fact]
    public void Mask_stays_behind_its_window_when_a_banner_closes()
    {
        client.AddFile("Assets/Test/banner.prefab", "<rect><UITopWindow/></rect>");
        OpenWindow(A);
        // The banner is cleared in its own opening callback. The mask must not vanish with it,
        // because A still needs it.
        Windows.OpenTopWindow("Assets/Test/banner.prefab", banner => banner!.Get<UITopWindow>()!.ForceClear());
        client.Run(1);
        Assert.True(Mask.IsActive);
        Windows.m_TopPopWindow!.Close();
        client.Run(1);
        Assert.False(Mask.IsActive);
    }

    [Fact]
    public void Window_opens_a_second_time_only_when_forced()
    {
        OpenWindow(A);
        OpenWindow(A);
        client.Run(AnimationTime);
        // Inactive objects are searched too, since a wrongly created second window might be hidden
        // behind the first.
        Assert.Single(Root.m_Pop!.GetAllBelow<CommonNoticeController>(inactiveToo: true));
        Windows.OpenPopWindow(A, null, NoticeArgument, null, forceOpen: true);
        client.Run(AnimationTime);
        Windows.m_TopPopWindow!.Close();
        client.Run(AnimationTime);
        // Two windows of the same name were open, so closing one still leaves the name in use.
        Assert.True(Windows.IsPopWindowOpening(A));
        Windows.m_TopPopWindow!.Close();
        client.Run(AnimationTime);
        Assert.False(Windows.IsPopWindowOpening(A));
    }

    /// <summary>Opening a window first hides the previous one with an animation.</summary>
    [Theory]
    [InlineData("deactivate")]
    [InlineData("deactivate layer")]
    [InlineData("close")]
    [InlineData("close the next")]
    [InlineData("none")]
    public void Next_window_appears_when_the_hiding_animation_is_interrupted(string interruption)
    {
        // Interrupts the animation after 0 to 9 frames, at most 0.15 of its 0.3 seconds. With 0
        // frames the interruption comes before any frame has run. The passes share one client, so
        // each must leave no window behind.
        for (var frames = 0; frames < 10; frames++)
        {
            OpenWindow(A);
            client.Run(AnimationTime);
            var first = Windows.m_TopPopWindow!;
            OpenWindow(B);
            // B isn't on top yet because A is still being hidden, so it has to be looked up by
            // name.
            var second = Windows.GetOpenedWindow(B)!;
            if (frames > 0) client.Run(frames / 60.0);
            if (interruption == "deactivate") first.Object.IsActive = false;
            if (interruption == "deactivate layer")
            {
                // Switching the layer off for one frame also stops the windows in it, without
                // changing their own IsActive.
                Root.m_Pop!.IsActive = false;
                client.Run();
                Root.m_Pop.IsActive = true;
            }
            if (interruption == "close") first.Close();
            if (interruption == "close the next") second.Close();
            // Leaves time for the rest of the hiding animation and then for the next window to
            // appear.
            client.Run(AnimationTime * 2);
            // If B is closed before it was shown, A must come back instead of staying hidden.
            Assert.Equal(interruption == "close the next" ? A : B, TopWindowName);
            Assert.Equal([TopWindowName!], GetActiveWindowNames());
            Assert.True(Windows.m_TopPopWindow!.IsShowOver());
            while (Windows.m_TopPopWindow is { } window)
            {
                window.Close();
                client.Run(AnimationTime);
            }
            Assert.False(Mask.IsActive);
        }
    }

    [Fact]
    public void Sub_windows_close_with_their_parent_window()
    {
        OpenWindow(A);
        client.Run(AnimationTime);
        var parent = Windows.m_TopPopWindow!;
        var subs = new[] { OpenSubWindow(), OpenSubWindow(), OpenSubWindow() };
        client.Run(AnimationTime);
        // The mask belongs directly behind the front sub-window, so it covers the parent and the
        // other two.
        Assert.Equal(subs[2].Object.ChildIndex - 1, Mask.ChildIndex);

        // When two sub-windows close at once, the dark mask must move behind the remaining one.
        subs[2].Close();
        subs[1].Close();
        // A single frame is enough for the mask to move, while both closing animations are still
        // running.
        client.Run();
        Assert.Equal(subs[0].Object.ChildIndex - 1, Mask.ChildIndex);
        client.Run(AnimationTime);
        Assert.Equal([subs[0]], parent.GetSubWinows());

        OpenWindow(B);
        client.Run(AnimationTime);
        // A new window hides the parent together with its sub-window, and both return when it
        // closes.
        Assert.False(subs[0].Object.IsActive);
        Windows.m_TopPopWindow!.Close();
        client.Run(AnimationTime * 2);
        Assert.True(subs[0].Object.IsActive);
        Assert.Equal(subs[0].Object.ChildIndex - 1, Mask.ChildIndex);

        parent.Close();
        client.Run(AnimationTime);
        Assert.Equal([Mask], Root.m_Pop!.Children);
        Assert.False(Mask.IsActive);
        // The last sub-window reports its closing before its parent does.
        Assert.Equal(["sub", "sub", B, "sub", A], closedWindows);
    }

    [Fact]
    public void Sub_window_stays_open_when_it_appears_over_a_closing_window()
    {
        OpenWindow(A);
        OpenWindow(B);
        client.Run(AnimationTime);
        Windows.m_TopPopWindow!.Close();
        // Stops a third of the way through the closing of B, so the sub-window opens while B is
        // still there.
        client.Run(AnimationTime / 3);
        var subWindow = OpenSubWindow();
        client.Run(AnimationTime * 2);
        Assert.Equal((A, subWindow), (TopWindowName, UIRoot.Front));
    }

    [Fact]
    public void Mask_stays_behind_the_front_message_box_when_boxes_close()
    {
        OpenWindow(A);
        client.Run(AnimationTime);
        var pressed = new List<object>();
        Windows.ShowMsgBox("1", "是|否", pressed.Add);
        Windows.ShowMsgBox("2", "是|否", pressed.Add);
        var boxes = Root.m_MsgBox!.GetAllBelow<UIMsgBox>();
        client.Run();
        // Later siblings are drawn in front, so the mask covers the first box but not the second.
        Assert.Equal([boxes[0].Object, Mask, boxes[1].Object], Root.m_MsgBox!.Children);
        client.Run(AnimationTime);

        boxes[1].OnBtnClick(1);
        // This second click on the same box must be ignored. If it counted, the list of answers
        // would hold two zeros at the end.
        boxes[1].OnBtnClick(0);
        client.Run();
        // The answered box still exists during its closing animation, but the mask already treats
        // the other one as the front.
        Assert.Equal([Mask, boxes[0].Object, boxes[1].Object], Root.m_MsgBox!.Children);
        boxes[0].OnBtnClick(0);
        client.Run();
        // With both boxes answered, the mask returns to the popup layer, where A is still open.
        Assert.Same(Root.m_Pop, Mask.Parent);
        client.Run(AnimationTime);
        Assert.Equal([0, 1], pressed.Order());
        Assert.True(Mask.IsActive);

        // The dark mask must be behind the open window, which is at index 1.
        Assert.Equal(0, Mask.ChildIndex);
        Windows.m_TopPopWindow!.Close();
        client.Run(AnimationTime);
        Assert.False(Mask.IsActive);
    }

    [Fact]
    public void Click_on_the_mask_closes_only_windows_that_allow_it()
    {
        Windows.OpenPopWindow(UIDef.FindSometingGameTip);
        client.Run();
        // The window has been open for one frame only, and a click this early must not close it.
        Root.m_Mask.OnClick();
        client.Run(AnimationTime);
        Assert.NotNull(TopWindowName);
        Windows.m_TopPopWindow!.CanCloseByMask = false;
        Root.m_Mask.OnClick();
        Assert.False(Windows.m_TopPopWindow!.m_IsClose);
        Windows.m_TopPopWindow!.CanCloseByMask = true;
        Root.m_Mask.OnClick();
        client.Run(AnimationTime);
        Assert.Null(TopWindowName);

        // A question needs an answer, so a click on the mask neither closes the box nor calls
        // back.
        Windows.ShowMsgBox("离开？", "离开|留下", _ => Assert.Fail("answered"));
        client.Run(AnimationTime);
        Root.m_Mask.OnClick();
        client.Run(AnimationTime);
        Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>());
    }

    /// <summary>
    /// A question may appear just as the player is about to click something else. That click must not answer the question.
    /// </summary>
    [Theory]
    [InlineData(0.3, false)]
    [InlineData(0.6, true)]
    public void Question_ignores_early_clicks_when_it_appears_under_a_moving_pointer(double secondsUntilClick, bool isAnswered)
    {
        var (answer, input) = ((object?)null, client.World.Input.Frame);
        // This first box only serves to find out where the button will be. It is closed without an
        // answer, so that the real question can then appear near a waiting pointer.
        var box = Windows.ShowMsgBox("离开？", "离开|留下", button => answer = button)!;
        client.Run(1);
        var position = ButtonSearch.Middle(box.buttons[0].Object);
        box.CloseWithoutAnswer();
        client.Run(1);
        // The pointer rests 60 units left of the button's middle before the question opens, and
        // reaches the button 0.1 seconds before the click.
        input.PointerPosition = position - new System.Numerics.Vector2(60, 0);
        client.Run();
        Windows.ShowMsgBox("离开？", "离开|留下", button => answer = button);
        // For 0.3, the client runs 0.2 seconds here and 0.1 after the move, so the button goes
        // down 0.3 seconds after the question appeared, which is too early. At 0.6 the click
        // counts.
        client.Run(secondsUntilClick - 0.1);
        input.PointerPosition = position;
        client.Run(0.1);
        input.IsLeftButtonDown = true;
        client.Run(0.05);
        input.IsLeftButtonDown = false;
        client.Run(1);
        // An ignored click leaves the answer null, which doesn't match 0 either.
        Assert.Equal(isAnswered, answer is 0);
    }

    [Fact]
    public void Double_click_outside_a_window_closes_only_that_window()
    {
        Windows.OpenPopWindow(UIDef.FindSometingGameTip);
        client.Run(AnimationTime * 2);
        var below = UIRoot.Front;
        OpenSubWindow();
        client.Run(AnimationTime * 2);
        // Both clicks hit the same place outside the windows, 0.1 seconds apart. The second must
        // not reach the window below, but a separate click later closes it.
        for (var clicks = 0; clicks < 2; clicks++, client.Run(0.1)) client.Hand.Press(new System.Numerics.Vector2(3, 300));
        client.Run(AnimationTime);
        Assert.NotNull(below);
        Assert.Same(below, UIRoot.Front);
        client.Hand.Press(new System.Numerics.Vector2(3, 300));
        client.Run(AnimationTime);
        Assert.Null(UIRoot.Front);
    }

    [Fact]
    public void Question_ignores_clicks_during_its_opening_animation()
    {
        var answers = new List<object>();
        Windows.ShowMsgBox("一起去玩？", "去玩|留下", answers.Add);
        client.Run();
        // One frame after opening, the button can already be found and pressed, but the press must
        // have no effect. The same press after the animation gives the answer.
        client.Hand.Press(ButtonSearch.Middle(ButtonSearch.Find(client.World, "去玩")!));
        client.Run(AnimationTime * 2);
        Assert.Empty(answers);
        client.Hand.Press("去玩");
        client.Run(AnimationTime);
        Assert.Equal([0], answers);
    }

    [Fact]
    public void Mask_stays_visible_when_it_is_hidden_and_shown_in_the_same_frame()
    {
        OpenWindow(A);
        // Depending on what has been shown so far, the window may be found by name, on top, or
        // both, so both ways are tried.
        Windows.GetOpenedWindow(A)?.Close();
        Windows.m_TopPopWindow?.Close();
        OpenWindow(B);
        client.Run(AnimationTime * 2);
        Assert.True(Mask.IsActive);
        // Being active isn't enough: a leftover fade-out could leave the mask active but
        // transparent.
        Assert.Equal(1, Mask.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void Clearing_closes_all_windows_except_persistent_ones()
    {
        OpenWindow(A);
        client.Run(AnimationTime);
        OpenSubWindow();
        OpenWindow(B);
        Windows.ShowMsgBox("1", "好");
        Windows.ShowMsgBox("2", "好", destroyOnLoad: false);
        ToastTextQueue.ToastText("3", 9);
        Windows.ShowChangeSceneLoading(null);
        // Removes the windows, the first box and the first toast. The box with destroyOnLoad:
        // false and the loading screen stay.
        Windows.ClearAllWindows(false);
        ToastTextQueue.ToastText("4", 9);
        client.Run();
        Assert.Equal("4", Assert.Single(Root.m_Notices!.GetAllBelow<ToastText>()).textObj.Value);
        Assert.Empty(Root.m_Pop!.Children);
        Assert.Empty(Root.m_Effect!.Children);
        Assert.Equal("2", Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>()).txtContent.Value);
        Assert.Single(Root.m_ChangeSceneLoading!.Children);
        // Clearing isn't closing, so the callbacks don't run.
        Assert.Empty(closedWindows);
        Assert.Same(Root.m_MsgBox, Mask.Parent);

        // Opening A again shows that no record of the cleared windows blocks it.
        OpenWindow(A);
        client.Run(AnimationTime);
        Assert.Equal(A, TopWindowName);
    }

    private static CommonNoticeController.CommonNoticeArg NoticeArgument => new() { content = "…", btnText = "好" };

    private void OpenWindow(string name) =>
        Windows.OpenPopWindow(name, null, name == A ? NoticeArgument : null, () => closedWindows.Add(name));

    /// <summary>
    /// Relies on the callback running before ShowSubPopWindow returns; if it ran later, the result
    /// would be null.
    /// </summary>
    private UISubPopWindow OpenSubWindow()
    {
        UISubPopWindow? opened = null;
        Windows.ShowSubPopWindow(Sub, window => opened = window, null, () => closedWindows.Add("sub"));
        return opened!;
    }

    /// <summary>
    /// The mask is a child of the same layer and must be left out.
    /// </summary>
    private static IEnumerable<string> GetActiveWindowNames() =>
        Root.m_Pop!.Children.Where(window => window.IsActive && window != Mask).Select(window => window.Name);
}
