/*
 * Lets the player type a vow or fetch a random one, send it, and wait for the partner. OnOpened
 * fills the window from the detail it was given, and OnConfirmClick checks the text and the coins
 * before it sends the vow. SetWaitingForPartner locks the controls once the server has accepted
 * it. The window closes when OnFinishBecomeCouple arrives, or after the player has confirmed
 * leaving and the server has answered.
 */
using DefProto;

namespace Client;

/// <summary>The window in which the player writes a vow for the ceremony, and waits for their partner's vow.</summary>
public sealed class UICpConfirm : UIPopWindow<SCCoupleLevelDetail>
{
    private const int MaxSwearLength = 100;

    public Button RandomSwearBtn;
    public InputField ContentInput;
    public Text TextCount;
    public SceneObject BtnGo;
    public SceneObject WaitTextGo;
    public Text CostText;
    public Text TipText;

    private SCCoupleLevelDetail CoupleDetail = new();

    protected override void OnOpened(SCCoupleLevelDetail? arg)
    {
        CoupleDetail = arg ?? CoupleDetail;
        EventDispatcher.Instance.AddListener<SCCouplePush>(EventType.OnFinishBecomeCouple, OnCeremonyFinished);
        // The ceremony may already be over when the window opens, and then there is no vow to
        // write.
        if (ParkDataManager.Instance.BecomeCoupleState is not { } state || !ParkDataManager.Instance.CurrentInBecomeCouple)
        {
            Close();
            return;
        }
        ContentInput.Changed.Add(OnValueChange);
        ContentInput.Value = CoupleDetail.HasMySwearWords ? CoupleDetail.MySwearWords : "";
        OnValueChange(ContentInput.Value);
        SetWaitingForPartner(CoupleDetail.HasMySwearWords);
        // A vow that came with the detail is sent again at once, so the player goes straight to
        // waiting.
        if (CoupleDetail.HasMySwearWords)
            GameService.Instance.BecomeCouple(CoupleDetail.TargetUid, state.PayUid, CoupleDetail.MySwearWords);
        TipText.Value = CoupleDetail.AntiCpText;
        CostText.Value = $"X{CoupleDetail.Price}";
        Track(TrackPointManager.EVENT_UI_POP, "cp_announce", state.InviterUid);
    }

    /// <summary>Asks for confirmation, and then cancels the ceremony for both players.</summary>
    public override void OnBtnClose() => LeaveConfirmation.AskToLeave(
        this, "现在离开，你们的CP仪式就取消了。", () => GameService.Instance.ExitBecomeCouple(_ =>
        {
            if (IsAlive) Close();
        }));

    public void OnValueChange(string text) => TextCount.Value = $"{text.Length}/{MaxSwearLength}";

    public void OnClickRandomSwear() => GameService.Instance.GetRandomSwear(reply =>
    {
        // Don't replace a vow that the player has already sent.
        if (IsAlive && ContentInput.IsInteractable) ContentInput.Value = reply.Swear;
    });

    public void OnConfirmClick()
    {
        var swear = ContentInput.Value.Trim();
        // The vow is trimmed first, so one made only of spaces counts as empty.
        if (swear.Length == 0)
        {
            Util.ShowFlyText("请输入您的CP宣言");
            return;
        }
        if (ParkDataManager.Instance.BecomeCoupleState is not { } state) return;
        // A true result ends the confirmation before anything is tracked or sent.
        if (RechargeManager.Instance.CheckCoinAndrRecharge(CoupleDetail.Price, "become_couple")) return;
        Track(TrackPointManager.EVENT_UI_CLICK, "cp_confirm", CoupleDetail.TargetUid, swear);
        GameService.Instance.BecomeCouple(
            CoupleDetail.TargetUid, state.PayUid, swear,
            _ =>
            {
                // Lock only on success, so that after an error the player can edit the vow and
                // send it again.
                if (IsAlive) SetWaitingForPartner(true);
            },
            (code, message) =>
            {
                // Only OBE-071 shows the server's own message. Other codes get a fixed text.
                if (code == "OBE-019") Util.ShowFlyText("您输入的文本包含违禁词语");
                else Util.ShowFlyText(code == "OBE-071" ? message : "CP晋级失败，请重新尝试", 2);
            });
    }

    /// <summary>
    /// Closes directly, without the question that OnBtnClose asks.
    /// </summary>
    private void OnCeremonyFinished(SCCouplePush result) => Close();

    private void SetWaitingForPartner(bool isWaiting)
    {
        // The input's state doubles as the sign that a vow was sent: OnClickRandomSwear checks it
        // when a random vow arrives.
        BtnGo.IsActive = ContentInput.IsInteractable = RandomSwearBtn.IsInteractable = !isWaiting;
        WaitTextGo.IsActive = isWaiting;
    }

    private void Track(string kind, string name, long uid, string? swear = null)
    {
        var report = new Dictionary<string, string>
        {
            ["ui_name"] = name,
            ["param1"] = uid.ToString(),
            ["param2"] = CoupleDetail.Price.ToString(),
        };
        if (swear is not null) report["param3"] = swear;
        TrackPointManager.TrackPoint(kind, report);
    }
}
