namespace Client.Tests;

/// <summary>Tests the order of windows, the dark mask behind them, and animations that are interrupted.</summary>
public sealed class WindowTests : IDisposable
{
    private const string A = UIDef.UICommonNotice;
    private const string B = UIDef.UICommonWait;
    private const string C = UIDef.UINewUserNotice;
    private const string Sub = "Assets/Test/sub.prefab";
    private const double Animation = 0.3;

    private readonly TestClient client = new();
    private readonly List<string> closed = [];

    public WindowTests() => client.Write(Sub, "<window><UISubPopWindow btnClose='#close'/></window>");

    private static UIManager Windows => UIManager.Instance;

    private static UIRoot Root => UIRoot.Instance;

    private static SceneObject Mask => Root.m_Mask.Object;

    private static string? Seen => Windows.m_TopPopWindow?.Object.Name;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Newest_window_is_seen_and_the_others_come_back_one_by_one()
    {
        Open(A);
        client.Run(Animation);
        Assert.True(Windows.m_TopPopWindow!.IsShowOver());
        Open(B);
        Open(C);
        Assert.Equal(A, Seen);
        Assert.False(Windows.GetOpenedWindow(C)!.Object.IsActive);
        client.Run(Animation);
        foreach (var next in new[] { C, B, A })
        {
            Assert.Equal(next, Seen);
            Assert.Equal([next], Active());
            Assert.Equal(0, Mask.ChildIndex);
            Windows.m_TopPopWindow!.Close();
            client.Run(Animation);
        }
        Assert.Null(Seen);
        Assert.Equal([C, B, A], closed);
        Assert.False(Mask.IsActive);
    }

    [Fact]
    public void Who_closes_the_window_over_guests_is_asked_once()
    {
        Assert.False(CloseParkQuestion.AskBeforeClosing());
        client.Host.Guests = ["小鹿", "小满"];
        Assert.True(CloseParkQuestion.AskBeforeClosing());
        var question = Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>());
        Assert.Equal("小鹿、小满还在你的乐园里，你离开后乐园就会关门。确认离开？", question.txtContent.Value);
        client.Host.Guests = ["小满"];
        Assert.False(CloseParkQuestion.AskBeforeClosing());

        client.Run(Animation);
        question.OnBtnClick(1);
        client.Run(Animation);
        Assert.True(CloseParkQuestion.AskBeforeClosing());
        client.Run(Animation);
        Assert.False(client.Host.HasQuit);
        Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>()).OnBtnClick(0);
        client.Run(Animation);
        Assert.True(client.Host.HasQuit);
    }

    [Fact]
    public void Who_leaves_a_team_and_guests_is_asked_about_both()
    {
        client.Host.Guests = ["小鹿"];
        (DataManager.Instance.activityState, DataManager.Instance.selfTeamID) = (ActivityState.Ready, 1);
        GameManager.Instance.ConfirmAndQuit();
        Assert.Equal("小鹿还在你的乐园里，你离开后乐园就会关门。确认离开？", Answer());
        Assert.Equal("现在离开将退出队伍，是否离开？", Answer());

        string Answer()
        {
            client.Run(Animation);
            var question = Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>());
            question.OnBtnClick(0);
            client.Run(Animation);
            return question.txtContent.Value;
        }
    }

    [Fact]
    public void A_window_that_finds_nothing_to_show_is_in_front_of_nothing()
    {
        Open(UIDef.UICpSuccess);
        client.Run(2 * Animation);
        Assert.Null(Seen);
    }

    [Fact]
    public void A_result_has_its_tune_once()
    {
        const string Result = "Assets/Test/result.prefab";
        client.Write(Result, "<window><UIPopWindow openSound='won'/></window>");
        var tunes = 0;
        client.World.Sounds.Began += source => tunes += source.Clip!.Name.EndsWith("/won", StringComparison.Ordinal) ? 1 : 0;
        Open(Result);
        client.Run(Animation);
        Assert.Equal(1, tunes);
        Open(B);
        client.Run(2 * Animation);
        Assert.Equal(B, Seen);
        Windows.m_TopPopWindow!.Close();
        client.Run(2 * Animation);
        Assert.Equal((Result, 1), (Seen, tunes));
    }

    [Fact]
    public void Mask_stays_behind_its_window_when_a_banner_closes()
    {
        client.Write("Assets/Test/banner.prefab", "<rect><UITopWindow/></rect>");
        Open(A);
        Windows.OpenTopWindow("Assets/Test/banner.prefab", banner => banner!.Get<UITopWindow>()!.ForceClear());
        client.Run(1);
        Assert.True(Mask.IsActive);
        Windows.m_TopPopWindow!.Close();
        client.Run(1);
        Assert.False(Mask.IsActive);
    }

    [Fact]
    public void Path_that_is_open_is_refused_unless_forced()
    {
        Open(A);
        Open(A);
        client.Run(Animation);
        Assert.Single(Root.m_Pop!.GetAllBelow<CommonNoticeController>(inactiveToo: true));
        Windows.OpenPopWindow(A, null, Notice, null, forceOpen: true);
        client.Run(Animation);
        Windows.m_TopPopWindow!.Close();
        client.Run(Animation);
        Assert.True(Windows.IsPopWindowOpening(A));
        Windows.m_TopPopWindow!.Close();
        client.Run(Animation);
        Assert.False(Windows.IsPopWindowOpening(A));
    }

    /// <summary>
    /// While a window hides to make room for the next one, something interrupts its animation. The next window must appear anyway.
    /// </summary>
    [Theory]
    [InlineData("deactivate")]
    [InlineData("deactivate layer")]
    [InlineData("close")]
    [InlineData("close the next")]
    [InlineData("none")]
    public void Hiding_that_is_cut_short_blocks_nobody(string cut)
    {
        for (var frames = 0; frames < 10; frames++)
        {
            Open(A);
            client.Run(Animation);
            var first = Windows.m_TopPopWindow!;
            Open(B);
            var second = Windows.GetOpenedWindow(B)!;
            if (frames > 0) client.Run(frames / 60.0);
            if (cut == "deactivate") first.Object.IsActive = false;
            if (cut == "deactivate layer")
            {
                Root.m_Pop!.IsActive = false;
                client.Run();
                Root.m_Pop.IsActive = true;
            }
            if (cut == "close") first.Close();
            if (cut == "close the next") second.Close();
            client.Run(Animation * 2);
            Assert.Equal(cut == "close the next" ? A : B, Seen);
            Assert.Equal([Seen!], Active());
            Assert.True(Windows.m_TopPopWindow!.IsShowOver());
            while (Windows.m_TopPopWindow is { } window)
            {
                window.Close();
                client.Run(Animation);
            }
            Assert.False(Mask.IsActive);
        }
    }

    [Fact]
    public void Closing_window_takes_its_sub_windows_along()
    {
        Open(A);
        client.Run(Animation);
        var parent = Windows.m_TopPopWindow!;
        var subs = new[] { OpenSub(), OpenSub(), OpenSub() };
        client.Run(Animation);
        Assert.Equal(subs[2].Object.ChildIndex - 1, Mask.ChildIndex);

        // When the two newest sub-windows close at once, the mask moves behind the remaining one.
        subs[2].Close();
        subs[1].Close();
        client.Run();
        Assert.Equal(subs[0].Object.ChildIndex - 1, Mask.ChildIndex);
        client.Run(Animation);
        Assert.Equal([subs[0]], parent.GetSubWinows());

        // Sub-windows are hidden and shown again together with their parent window.
        Open(B);
        client.Run(Animation);
        Assert.False(subs[0].Object.IsActive);
        Windows.m_TopPopWindow!.Close();
        client.Run(Animation * 2);
        Assert.True(subs[0].Object.IsActive);
        Assert.Equal(subs[0].Object.ChildIndex - 1, Mask.ChildIndex);

        parent.Close();
        client.Run(Animation);
        Assert.Equal([Mask], Root.m_Pop!.Children);
        Assert.False(Mask.IsActive);
        Assert.Equal(["sub", "sub", B, "sub", A], closed);
    }

    [Fact]
    public void What_opens_over_a_closing_window_stays_to_be_read()
    {
        Open(A);
        Open(B);
        client.Run(Animation);
        Windows.m_TopPopWindow!.Close();
        client.Run(Animation / 3);
        var news = OpenSub();
        client.Run(Animation * 2);
        Assert.Equal((A, news), (Seen, UIRoot.Front));
    }

    [Fact]
    public void Mask_follows_messages_that_close_in_any_order()
    {
        Open(A);
        client.Run(Animation);
        var pressed = new List<object>();
        Windows.ShowMsgBox("1", "是|否", pressed.Add);
        Windows.ShowMsgBox("2", "是|否", pressed.Add);
        var boxes = Root.m_MsgBox!.GetAllBelow<UIMsgBox>();
        client.Run();
        Assert.Equal([boxes[0].Object, Mask, boxes[1].Object], Root.m_MsgBox!.Children);
        client.Run(Animation);

        boxes[1].OnBtnClick(1);
        boxes[1].OnBtnClick(0);
        client.Run();
        Assert.Equal([Mask, boxes[0].Object, boxes[1].Object], Root.m_MsgBox!.Children);
        boxes[0].OnBtnClick(0);
        client.Run();
        Assert.Same(Root.m_Pop, Mask.Parent);
        client.Run(Animation);
        Assert.Equal([0, 1], pressed.Order());
        Assert.True(Mask.IsActive);

        // The mask is behind the remaining window again.
        Assert.Equal(0, Mask.ChildIndex);
        Windows.m_TopPopWindow!.Close();
        client.Run(Animation);
        Assert.False(Mask.IsActive);
    }

    [Fact]
    public void Tap_on_the_mask_closes_only_what_allows_it()
    {
        Windows.OpenPopWindow(UIDef.FindSometingGameTip);
        client.Run();
        Root.m_Mask.OnClick();
        client.Run(Animation);
        Assert.NotNull(Seen);
        Windows.m_TopPopWindow!.CanCloseByMask = false;
        Root.m_Mask.OnClick();
        Assert.False(Windows.m_TopPopWindow!.m_IsClose);
        Windows.m_TopPopWindow!.CanCloseByMask = true;
        Root.m_Mask.OnClick();
        client.Run(Animation);
        Assert.Null(Seen);

        // A click beside a question must not answer it.
        Windows.ShowMsgBox("离开？", "离开|留下", _ => Assert.Fail("answered"));
        client.Run(Animation);
        Root.m_Mask.OnClick();
        client.Run(Animation);
        Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>());
    }

    /// <summary>
    /// A question may appear just as the player is about to click something else. That click must not answer the question.
    /// </summary>
    [Theory]
    [InlineData(0.3, false)]
    [InlineData(0.6, true)]
    public void A_question_under_a_moving_hand_is_answered_by_who_has_seen_it(double time, bool isMeant)
    {
        var (answer, input) = ((object?)null, client.World.Input.Frame);
        var box = Windows.ShowMsgBox("离开？", "离开|留下", button => answer = button)!;
        client.Run(1);
        var place = ButtonSearch.Middle(box.buttons[0].Object);
        box.Withdraw();
        client.Run(1);
        input.Pointer = place - new System.Numerics.Vector2(60, 0);
        client.Run();
        Windows.ShowMsgBox("离开？", "离开|留下", button => answer = button);
        client.Run(time - 0.1);
        input.Pointer = place;
        client.Run(0.1);
        input.LeftButton = true;
        client.Run(0.05);
        input.LeftButton = false;
        client.Run(1);
        Assert.Equal(isMeant, answer is 0);
    }

    [Fact]
    public void Double_click_beside_a_window_leaves_the_one_below()
    {
        Windows.OpenPopWindow(UIDef.FindSometingGameTip);
        client.Run(Animation * 2);
        var below = UIRoot.Front;
        OpenSub();
        client.Run(Animation * 2);
        for (var clicks = 0; clicks < 2; clicks++, client.Run(0.1)) client.Hand.Press(new System.Numerics.Vector2(3, 300));
        client.Run(Animation);
        Assert.NotNull(below);
        Assert.Same(below, UIRoot.Front);
        client.Hand.Press(new System.Numerics.Vector2(3, 300));
        client.Run(Animation);
        Assert.Null(UIRoot.Front);
    }

    [Fact]
    public void A_click_on_its_way_when_a_question_comes_is_no_answer()
    {
        var answers = new List<object>();
        Windows.ShowMsgBox("一起去玩？", "去玩|留下", answers.Add);
        client.Run();
        client.Hand.Press(ButtonSearch.Middle(ButtonSearch.Find(client.World, "去玩")!));
        client.Run(Animation * 2);
        Assert.Empty(answers);
        client.Hand.Press("去玩");
        client.Run(Animation);
        Assert.Equal([0], answers);
    }

    [Fact]
    public void Mask_shown_again_in_the_frame_of_its_hiding_stays()
    {
        Open(A);
        Windows.GetOpenedWindow(A)?.Close();
        Windows.m_TopPopWindow?.Close();
        Open(B);
        client.Run(Animation * 2);
        Assert.True(Mask.IsActive);
        Assert.Equal(1, Mask.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void Clearing_leaves_nothing_but_what_is_meant_to_stay()
    {
        Open(A);
        client.Run(Animation);
        OpenSub();
        Open(B);
        Windows.ShowMsgBox("1", "好");
        Windows.ShowMsgBox("2", "好", destroyOnLoad: false);
        ToastTextQueue.ToastText("3", 9);
        Windows.ShowChangeSceneLoading(null);
        Windows.ClearAllWindows(false);
        ToastTextQueue.ToastText("4", 9);
        client.Run();
        Assert.Equal("4", Assert.Single(Root.m_Notices!.GetAllBelow<ToastText>()).textObj.Value);
        Assert.Empty(Root.m_Pop!.Children);
        Assert.Empty(Root.m_Effect!.Children);
        Assert.Equal("2", Assert.Single(Root.m_MsgBox!.GetAllBelow<UIMsgBox>()).txtContent.Value);
        Assert.Single(Root.m_ChangeSceneLoading!.Children);
        Assert.Empty(closed);
        // The remaining message box keeps the dark mask behind it.
        Assert.Same(Root.m_MsgBox, Mask.Parent);

        Open(A);
        client.Run(Animation);
        Assert.Equal(A, Seen);
    }

    private static CommonNoticeController.CommonNoticeArg Notice => new() { content = "…", btnText = "好" };

    private void Open(string name) => Windows.OpenPopWindow(name, null, name == A ? Notice : null, () => closed.Add(name));

    private UISubPopWindow OpenSub()
    {
        UISubPopWindow? opened = null;
        Windows.ShowSubPopWindow(Sub, window => opened = window, null, () => closed.Add("sub"));
        return opened!;
    }

    private static IEnumerable<string> Active() =>
        Root.m_Pop!.Children.Where(window => window.IsActive && window != Mask).Select(window => window.Name);
}
