using DefProto;

namespace Client;

/// <summary>Stores the state of the lucky bags, which couples fill by talking and riding together.</summary>
public sealed partial class BlindBoxDataManager : Singleton<BlindBoxDataManager>, IOnClear, IStartsWithWorld
{
    private bool m_CPIsInVoice;
    private bool m_IsParkourGetData;
    private int? initPoint;
    private bool alreadyTrackProgressGrow;

    /// <summary>The latest state of the couple's lucky bags, or null if the server hasn't sent it yet.</summary>
    public SCBlindboxState? SCBlindboxState { get; private set; }

    /// <summary>Whether the player is in a voice channel.</summary>
    public bool IsInVoice { get; private set; }

    /// <summary>Whether the player and their partner are in the same voice channel.</summary>
    public bool IsInSameVoiceRoom { get; private set; }

    /// <summary>When the player last invited their partner from the lucky bag window, in seconds of game time. 0 means never.</summary>
    public double RecordInviteTime { get; set; }

    public void Init()
    {
        EventDispatcher.RemoveListenersOf(this);
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SelfJoinVoiceRoom, OnSelfJoinVoiceRoom);
        events.AddListener(EventType.SelfExitVoiceRoom, OnSelfExitVoiceRoom);
        events.AddListener<Dictionary<long, VoiceBannerItemController>>(EventType.SelfVoiceRoomPlayerChange, OnVoicePlayersChange);
        events.AddListener(EventType.CPLogin, UpdatePartnerVoiceState);
        // Check the voice channel again, because the new couple may already be talking in it.
        events.AddListener(EventType.NewCouple, UpdatePartnerVoiceState);
        // Players who leave a race early miss the animation for their points, so show the points here.
        events.AddListener<SceneType>(EventType.EnterScene, _ => ShowPointsFromRace());
        events.AddListener(
            EventType.DismissCouple, () => SetBlindboxState(new SCBlindboxState { MaxPoint = SCBlindboxState?.MaxPoint ?? 0 }));
    }

    /// <summary>Returns whether lucky bags are shown in the current scene.</summary>
    public static bool IsShowBlindBoxModel() =>
        SceneMan.Instance.GetCurrentSceneType() is SceneType.ParkScene or SceneType.ParkourScene or SceneType.EliminateScene
        && DataManager.Instance.GroupFeature is not { NewBlindBox: 0 };

    /// <summary>Returns false only while the player is waiting for their partner to send a lucky bag.</summary>
    public bool IsCpSendBlindBox() =>
        SCBlindboxState is not { } state
        || !state.BoxAmount.TryGetValue(DataManager.Instance.uid, out var own)
        || !state.BoxAmount.TryGetValue(DataManager.Instance.CPId, out var partner)
        || own >= 1 || partner < 1;

    public static bool IsCpInScene() => GameManager.Instance.GetPlayer(DataManager.Instance.CPId) is not null;

    public void SetBlindboxState(SCBlindboxState state)
    {
        SCBlindboxState = state;
        if (!m_IsParkourGetData) NotifyLuckyBagsChanged();
        initPoint ??= state.CurPoint;
        if (alreadyTrackProgressGrow || state.CurPoint == initPoint) return;
        alreadyTrackProgressGrow = true;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_CP_BAG_PROGRESS, ("cp_uid", DataManager.Instance.CPId));
    }

    /// <summary>Shows the gift from a lucky bag. If the player is the recipient, shows the bag opening first.</summary>
    public void ShowBlindBox(Event? sceneEvent)
    {
        if (sceneEvent is null) return;
        if (sceneEvent.TargetUid != DataManager.Instance.uid)
        {
            PlayGift();
            return;
        }
        if (UIManager.Instance.GetTopPopWindow() is UIParkourSendBox window)
        {
            // Let the player choose a gift for their own bag first, and open the partner's bag afterwards.
            if (window.m_BoxStateEnum == UIParkourSendBox.BoxStateEnum.CanSendLuckyBox)
            {
                window.m_CallBack += () => ShowBlindBox(sceneEvent);
                return;
            }
            // Close the lucky bag window, because it would hide the gift.
            window.Close();
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourBoxGet, args: new UIParkourBoxGet.UIParkourBoxGetData(PlayGift));

        void PlayGift() => GiftManager.Instance?.OnFennikGiftEvent(sceneEvent);
    }

    /// <summary>Hides the points from a race until an animation adds them to the lucky bag.</summary>
    public void SetParkourGetData() => m_IsParkourGetData = true;

    public void ShowFlyEffect(bool isShow)
    {
        if (!isShow) return;
        if (GameManager.Instance.mainUI is { } screen && MatchGroupController.Instance.AllSelfTeamMateOnline())
            screen.PlayFlayEffectToCpBlindBox(ShowPointsFromRace);
        else ShowPointsFromRace();
    }

    private void ShowPointsFromRace()
    {
        m_IsParkourGetData = false;
        NotifyLuckyBagsChanged();
    }

    private void NotifyLuckyBagsChanged()
    {
        if (SCBlindboxState is { } state) EventDispatcher.Instance.DispatchEvent(EventType.BlindBoxStateUpdate, state);
    }

    private void OnSelfJoinVoiceRoom() => IsInVoice = true;

    private void OnSelfExitVoiceRoom() => IsInVoice = false;

    private void OnVoicePlayersChange(Dictionary<long, VoiceBannerItemController> players) =>
        m_CPIsInVoice = players.ContainsKey(DataManager.Instance.CPId);

    private void UpdatePartnerVoiceState()
    {
        if (VoiceRoomManager.Instance.IsInVoiceMainRoom)
            m_CPIsInVoice = VoiceRoomManager.Instance.GetMainVoiceRoomPlayerUIDList().Contains(DataManager.Instance.CPId);
    }
}
