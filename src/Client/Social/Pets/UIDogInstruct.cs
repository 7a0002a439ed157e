using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>
/// The view in which a player teaches the dog a command. They speak or type a phrase, try it out and save it, while their partner watches.
/// </summary>
public sealed partial class UIDogInstruct : Component
{
    public CPDogMainUI cpDogMainUI;
    public Text m_TitleTxt;
    public Image m_TipBg;
    public SceneObject m_SaveInstructObj;
    public SceneObject m_ReinsertObj;
    public SceneObject m_InstructObj;
    public Text m_InstructText;

    /// <summary>Covers more and more of the button while the player speaks, to show how much time is left.</summary>
    public Image m_InstructImg;
    public InputField written;

    /// <summary>A hint that explains how to enter a command without speaking.</summary>
    public Text otherwise;
    public Slider fetching;

    /// <summary>Tries out the new command with a click, for players who can't say it.</summary>
    public Button tryBtn;

    private bool m_IsSelfTrigger;
    private bool micStat;

    private static PetDataManager Pets => PetDataManager.Instance;

    private static ScenePetHomeController? Home => SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>();

    private static bool IsCall => Pets.CurrentCommandType == CommandType.CtCall;

    public void OnClickSaveInstruct() => DogCare.AskQuestion("是否将当前语音设置为指令", "是", () =>
    {
        Track("save");
        GameService.Instance.SaveTrainingCmd(Pets.CurrentCommandType, asrResult ?? "");
        LeaveTraining();
    }, "否");

    public void OnClickReinsert() => DogCare.AskQuestion("重新录入会删除当前录入结果，是否确定重录？", "是", EnterTrain, "否");

    public void OnClickReback()
    {
        if (m_IsSelfTrigger) DogCare.AskQuestion("现在离开已经进行的录入都不会保存，是否离开？", "离开", LeaveTraining, "留下");
        else DogCare.AskToReturnToPark();
    }

    /// <summary>Gives the dog the new command, as if the player had just said the phrase.</summary>
    public void OnClickTry() => Home?.ObeyPhrase(asrResult);

    /// <summary>Uses a typed phrase as the new command. Removes punctuation and spaces, because players can't say them.</summary>
    public void OnClickWritten() => CheckNewPhrase(string.Concat(written.Value.Where(char.IsLetterOrDigit)));

    public void EnterTrain()
    {
        Home?.StopLiseningCmd();
        StopRecording();
        SetTitleTxt("");
        m_InstructText.Value = IsCall ? "按住按钮录入呼唤" : "按住按钮录入指令";
        SetPhraseButtonsVisible(false);
        asrResult = null;
        written.Value = "";
        otherwise.Value = GetTypingHint();
    }

    protected override void OnEnable()
    {
        if (!Pets.HasPet || Pets.PetHouseInfo is not { } house) return;
        m_IsSelfTrigger = house.ModelUid == DataManager.Instance.uid;
        if (m_IsSelfTrigger)
        {
            micStat = VoiceRoomManager.Instance.IsMainMicOn;
            EnterTrain();
            VoiceRoomManager.Instance.TurnOnMainMicInOwnPark();
            return;
        }
        SetPhraseButtonsVisible(false);
        m_InstructObj.IsActive = false;
        var trainer = GameManager.Instance.GetPlayer(house.ModelUid)?.playerData.nick_name;
        SetTitleTxt(trainer is null ? "" : $"{trainer}正在训练{Pets.DogName}");
    }

    protected override void OnStart() => mainThreadWorker.Start();

    protected override void OnFrame()
    {
        UpdateRecordingCountdown();
        mainThreadWorker.Update();
        UpdateDownloadProgress();
    }

    protected override void OnDisable()
    {
        StopRecording();
        // The microphone was turned on only to train the dog, so turn it off again.
        if (m_IsSelfTrigger && !micStat && !VoiceRoomManager.CheckNull()) VoiceRoomManager.Instance.MainMicOn(false);
        m_IsSelfTrigger = false;
    }

    private void LeaveTraining()
    {
        cpDogMainUI.SetMainStateObj(true);
        DogCare.EndPlayingOrTraining();
        Home?.StopLiseningCmd();
        StopRecording();
        asrResult = null;
    }

    private void SetTitleTxt(string text)
    {
        m_TitleTxt.Value = text;
        m_TipBg.Object.IsActive = text.Length > 0;
    }

    private void SetPhraseButtonsVisible(bool isVisible)
    {
        m_SaveInstructObj.IsActive = m_ReinsertObj.IsActive = tryBtn.Object.IsActive = isVisible;
        m_InstructObj.IsActive = !isVisible;
    }

    private static void Track(string type) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_PET_ORDER, ("order_type", type), ("order_act", Pets.CurrentCommandType));
}
