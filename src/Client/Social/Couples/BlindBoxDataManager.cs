using DefProto;

namespace Client;

/// <summary>
/// The lucky bags that two fill together: how far they are, and whether they talk with each other, which fills them. What
/// the server counts, this only reports.
/// </summary>
public sealed partial class BlindBoxDataManager : Singleton<BlindBoxDataManager>, IOnClear, IStartsWithWorld
{
    private bool m_CPIsInVoice;
    private bool m_IsParkourGetData;
    private int? initPoint;
    private bool alreadyTrackProgressGrow;

    /// <summary>How it stands, as the server has told last.</summary>
    public SCBlindboxState? SCBlindboxState { get; private set; }

    /// <summary>The player talks with somebody.</summary>
    public bool IsInVoice { get; private set; }

    /// <summary>The player and their partner talk with each other.</summary>
    public bool IsInSameVoiceRoom { get; private set; }

    /// <summary>When the player last called their partner from the window, in game time; 0 for never.</summary>
    public double RecordInviteTime { get; set; }

    public void Init()
    {
        EventDispatcher.Forget(this);
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SelfJoinVoiceRoom, OnSelfJoinVoiceRoom);
        events.AddListener(EventType.SelfExitVoiceRoom, OnSelfExitVoiceRoom);
        events.AddListener<Dictionary<long, VoiceBannerItemController>>(EventType.SelfVoiceRoomPlayerChange, OnVoicePlayersChange);
        events.AddListener(EventType.CPLogin, LookForPartner);
        // Two may become a couple in the middle of a talk.
        events.AddListener(EventType.NewCouple, LookForPartner);
        // Who leaves the race over its result has won the points all the same.
        events.AddListener<SceneType>(EventType.EnterScene, _ => ShowWonPoints());
        events.AddListener(
            EventType.DismissCouple, () => SetBlindboxState(new SCBlindboxState { MaxPoint = SCBlindboxState?.MaxPoint ?? 0 }));
    }

    /// <summary>Where couples fill their bags.</summary>
    public static bool IsShowBlindBoxModel() =>
        SceneMan.Instance.GetCurrentSceneType() is SceneType.ParkScene or SceneType.ParkourScene or SceneType.EliminateScene
        && DataManager.Instance.GroupFeature is not { NewBlindBox: 0 };

    /// <summary>False while the partner keeps a bag that the player waits for.</summary>
    public bool IsCpSendBlindBox() =>
        SCBlindboxState is not { } state
        || !state.BoxAmount.TryGetValue(DataManager.Instance.uid, out var own)
        || !state.BoxAmount.TryGetValue(DataManager.Instance.CPId, out var partner)
        || own >= 1 || partner < 1;

    public static bool IsCpInScene() => GameManager.Instance.GetPlayer(DataManager.Instance.CPId) is not null;

    public void SetBlindboxState(SCBlindboxState state)
    {
        SCBlindboxState = state;
        if (!m_IsParkourGetData) TellState();
        initPoint ??= state.CurPoint;
        if (alreadyTrackProgressGrow || state.CurPoint == initPoint) return;
        alreadyTrackProgressGrow = true;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_CP_BAG_PROGRESS, ("cp_uid", DataManager.Instance.CPId));
    }

    /// <summary>Somebody has sent their bag. Who gets it opens it first.</summary>
    public void ShowBlindBox(Event? happening)
    {
        if (happening is null) return;
        if (happening.TargetUid != DataManager.Instance.uid)
        {
            Play();
            return;
        }
        if (UIManager.Instance.GetTopPopWindow() is UIParkourSendBox window)
        {
            // Both bags fill at once, and both choose at the same time: whoever is still choosing opens theirs after that.
            if (window.m_BoxStateEnum == UIParkourSendBox.BoxStateEnum.CanSendLuckyBox)
            {
                window.m_CallBack += () => ShowBlindBox(happening);
                return;
            }
            // Whoever waits for it there would have the gift behind the window.
            window.Close();
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBoxGet, args: new UIParkourBoxGet.UIParkourBoxGetData(Play));

        void Play() => GiftManager.Instance?.OnFennikGiftEvent(happening);
    }

    /// <summary>A won race has earned points: they are shown when their stars have flown to the bag.</summary>
    public void SetParkourGetData() => m_IsParkourGetData = true;

    public void ShowFlyEffect(bool isShow)
    {
        if (!isShow) return;
        if (GameManager.Instance.mainUI is { } screen && MatchGroupController.Instance.AllSelfTeamMateOnline())
            screen.PlayFlayEffectToCpBlindBox(ShowWonPoints);
        else ShowWonPoints();
    }

    private void ShowWonPoints()
    {
        m_IsParkourGetData = false;
        TellState();
    }

    private void TellState()
    {
        if (SCBlindboxState is { } state) EventDispatcher.Instance.DispatchEvent(EventType.BlindBoxStateUpdate, state);
    }

    private void OnSelfJoinVoiceRoom() => IsInVoice = true;

    private void OnSelfExitVoiceRoom() => IsInVoice = false;

    private void OnVoicePlayersChange(Dictionary<long, VoiceBannerItemController> players) =>
        m_CPIsInVoice = players.ContainsKey(DataManager.Instance.CPId);

    private void LookForPartner()
    {
        if (VoiceRoomManager.Instance.IsInVoiceMainRoom)
            m_CPIsInVoice = VoiceRoomManager.Instance.GetMainVoiceRoomPlayerUIDList().Contains(DataManager.Instance.CPId);
    }
}
