/*
 * Opens messages, waiting boxes and dialogs through the calls that the game uses, lets the client
 * run for chosen times, and looks at what is left below the matching layer of UIRoot. The run
 * times lie shortly before and after the moment when something should change, so changing a
 * duration in the game can require new times here. Callbacks count in a shared field, which shows
 * whether they ran too often or not at all.
 */
namespace Client.Tests;

/// <summary>Tests that toasts, hints, waiting boxes and dialogs appear and disappear at the right time.</summary>
public sealed class FeedbackTests : IDisposable
{
    private readonly TestClient client = new();
    /// <summary>
    /// xUnit creates a new instance for each test, so this starts at 0.
    /// </summary>
    private int calls;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Toast_disappears_after_its_own_duration_in_real_time()
    {
        // The short toast must go between 1.4 and 1.9 seconds. If it followed the doubled game
        // time, it would be gone after 0.95 seconds at the latest, and the first check would fail.
        client.World.Time.Scale = 2;
        ToastTextQueue.ToastText("short", 0.3f);
        ToastTextQueue.ToastText("long", 3);
        client.Run(1.4);
        Assert.Equal(2, GetToasts().Count);
        client.Run(0.5);
        Assert.Equal(["long"], GetToasts());
        client.Run(2.5);
        Assert.Empty(UIRoot.Instance.m_Notices!.Children);
        ToastTextQueue.ToastText("new", 1);
        Assert.Equal(["new"], GetToasts());

        static List<string> GetToasts() => UIRoot.Instance.m_Notices!.GetAllBelow<ToastText>().ConvertAll(line => line.textObj.Value);
    }

    [Fact]
    public void Gift_toasts_leave_room_for_other_messages()
    {
        // Of the 20 gifts only 6 may be visible, and the message that came after them must not
        // have to wait for the rest.
        for (var i = 0; i < 20; i++) ToastTextQueue.ToastText("gift", 3, ToastTextQueue.TYPE.GIFT);
        ToastTextQueue.ToastText("message", 3);
        client.Run(0.3);
        Assert.Equal(
            [("gift", 6), ("message", 1)],
            UIRoot.Instance.m_Notices!.GetAllBelow<ToastText>().CountBy(line => line.textObj.Value).Select(kind => (kind.Key, kind.Value)));
    }

    [Fact]
    public void Toasts_with_long_names_fit_on_the_screen()
    {
        client.World.Surface.Resize(1024, 768);
        var message = new string('名', 80);
        Util.ShowFlyText(message);
        ToastTextQueue.ToastText(message, 5);
        ToastTextQueue.ToastText(message, 5, ToastTextQueue.TYPE.GIFT);
        client.Run(0.4);
        var lines = UIRoot.Instance.m_Notices!.GetAllBelow<TimedText>();
        Assert.Equal(3, lines.Count);
        // The lower bound of 1 also catches a line that has collapsed to no width.
        Assert.All(lines, line => Assert.InRange(line.Get<UIRect>()!.Actual.X, 1, client.World.Surface.Width));
    }

    [Fact]
    public void Repeated_hint_is_shown_only_once()
    {
        foreach (var words in (string[])["好友来了", "附近没有其他语音频道哦", "附近没有其他语音频道哦", "附近没有其他语音频道哦"])
        {
            Util.ShowFlyText(words);
            client.Run(0.3);
        }
        Assert.Equal(
            ["好友来了", "附近没有其他语音频道哦"], UIRoot.Instance.m_Notices!.GetAllBelow<HintText>().Select(hint => hint.m_Text!.Value));
    }

    [Fact]
    public void Waiting_box_animates_its_dots_and_closes_after_its_timeout()
    {
        WaittingBox.ShowBox("语音分析中", 5, () => calls++);
        var text = UIManager.Instance.m_TopPopWindow!.Get<WaittingBox>()!.txtContent;
        // The text is read after 0.4, 1.22, 2.04 and 2.86 seconds. The loop ends at 3.28, so the 3
        // seconds after it pass the timeout of 5.
        foreach (var dots in new[] { "", "..", "...", "." })
        {
            client.Run(0.4);
            Assert.Equal("语音分析中" + dots, text.Value);
            client.Run(0.42);
        }
        client.Run(3);
        Assert.Equal(1, calls);
        Assert.Null(UIManager.Instance.m_TopPopWindow);
        // Closing a box that has already closed itself must not throw.
        WaittingBox.CloseBox();
    }

    [Fact]
    public void Waiting_box_can_be_closed_while_another_window_hides_it()
    {
        WaittingBox.ShowBox("语音分析中");
        client.Run(0.5);
        UIManager.Instance.OpenPopWindow(UIDef.UINewUserNotice);
        client.Run(0.5);
        // The waiting box is no longer the top window here, so closing must find it by itself and
        // not just close the top one.
        WaittingBox.CloseBox();
        Assert.False(UIManager.Instance.IsPopWindowOpening(UIDef.UIWaittingBox));
    }

    [Fact]
    public void Waiting_window_runs_its_cancel_action_only_once_when_time_is_up()
    {
        UICommonWaiting.ShowUICommonWaiting(
            new() { IsShowTime = true, IsShowCancelBtn = true, CountDownTime = 2, CancelAction = () => calls++ });
        client.Run(3);
        Assert.Equal(1, calls);
        Assert.Null(UIManager.Instance.m_TopPopWindow);
    }

    [Fact]
    public void Loading_indicator_disappears_when_all_tasks_have_finished()
    {
        var windows = UIManager.Instance;
        // Each call counts as one task, so after three calls and two hides one task is left. The
        // indicator object stays inactive at 0.9 seconds and appears by 1.2, which spares short
        // tasks a flicker.
        for (var i = 0; i < 3; i++) windows.ShowIndicator();
        windows.HideIndicator();
        windows.HideIndicator();
        client.Run(0.9);
        var indicator = Assert.Single(UIRoot.Instance.m_Loading!.Children).Get<ProgressIndicatorController>()!;
        Assert.False(indicator.indicatorObj.IsActive);
        client.Run(0.3);
        Assert.True(indicator.indicatorObj.IsActive);
        windows.HideIndicator();
        // This is the fourth hide for three tasks, and the surplus one must do no harm.
        windows.HideIndicator();
        client.Run();
        Assert.Empty(UIRoot.Instance.m_Loading!.Children);
    }

    [Fact]
    public void Loading_screen_disappears_after_two_overlapping_scene_changes()
    {
        UIManager.Instance.ShowChangeSceneLoading(() => calls++);
        UIManager.Instance.ShowChangeSceneLoading(() => calls++);
        // Unlike the loading indicator, a single hide is enough for both calls, and both actions
        // must still run.
        UIManager.Instance.HideChangeSceneLoading();
        client.Run();
        Assert.Equal(2, calls);
        Assert.Empty(UIRoot.Instance.m_ChangeSceneLoading!.Children);
    }

    /// <summary>
    /// Texts are separated by a bar. The buttons stand 300 apart around the middle, so two are at
    /// -150 and 150, and three at -300, 0 and 300.
    /// </summary>
    [Theory]
    [InlineData("是|否", new[] { -150f, 150 })]
    [InlineData("好", new[] { 0f })]
    [InlineData("一|二|三", new[] { -300f, 0, 300 })]
    public void Message_box_has_a_button_for_each_text(string texts, float[] places)
    {
        UIManager.Instance.ShowMsgBox("?", texts);
        client.Run(0.5);
        var shown = UIRoot.Instance.m_MsgBox!.GetBelow<UIMsgBox>()!.buttons.Where(button => button.Object.IsActive).ToList();
        Assert.Equal(texts.Split('|'), shown.Select(UIUtils.GetButtonText));
        Assert.Equal(places, shown.Select(button => button.Transform.LocalPosition.X));
    }

    [Fact]
    public void Question_closes_when_it_is_answered_or_times_out()
    {
        var answer = new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "好", OnBtnClickAction = () => calls++ };
        // The second round shows that a new question works after the first was answered, and that
        // each answer counts only once. Answering must not run the dismissal action, which would
        // fail the test.
        for (var i = 1; i < 3; i++)
        {
            var question = UIManager.Instance.ShowSecondaryConfirm(
                "", "?", [new(), answer], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, () => Assert.Fail("dismissed"))!;
            client.Run(0.5);
            // The two-button style uses the second and fourth items. The fourth one shows the
            // second entry, which is the answer.
            Assert.Equal([false, true, false, true], question.m_BtnItemArray.Select(item => item.Object.IsActive));
            question.m_BtnItemArray[3].Get<Button>()!.Invoke();
            client.Run();
            Assert.Equal(i, calls);
            Assert.False(question.IsAlive);
        }
        // The count is 2 at this point, so a 0 at the end proves that the timeout ran the
        // dismissal action.
        var left = UIManager.Instance.ShowSecondaryConfirm(
            "", "?", [new()], UIMsgSecondaryConfirm.ShowBtnEnum.Blue, () => calls = 0, 2, "{0}")!;
        client.Run(1.5);
        // With half a second left of two, the text is 1, so a part of a second counts as a whole
        // one.
        Assert.Equal("1", left.m_TimeTxt!.Value);
        client.Run(1);
        Assert.False(left.IsAlive);
        Assert.Equal(0, calls);
    }
}
