/*
 * Drives the item search screen from the state that SubGameFindSomething stores. OnCreate draws
 * what is already known and then subscribes to events. FindSomethingInfoInit, raised when a pushed
 * level has been stored, resets the screen and forces UpdateData to build the level through
 * BeginLevel. UpdateData also opens the win or lose flow and refreshes the clock and target list.
 * OnFrame handles what changes between pushes: the scroll lock, the clock and the end gift.
 * Players and spectators share this screen, with m_IsSelfPlaying gating the actions of players.
 */
using DefProto;
using Color = Engine.Color;
using State = DefProto.FindSomething.Types.State;

namespace Client;

/// <summary>The screen of the item search, with the picture, the items to find, the clock and the magnifier.</summary>
public sealed partial class MainUISeek : UITopWindow
{
    private const int WinDelay = 500;
    private const int LoseDelay = 1000;
    private const string Sounds = "Assets/Art_MiniGame/Content/Seek/Sound/";
    private const string Music = Sounds + "LooksLikeSuccess.mp3";

    public Text m_LevelTxt;
    public Text magnifierCount;
    public SceneObject waiting;
    public SceneObject watching;
    public SceneObject otherSlides;
    public UISeekFirstPhase m_UISeekFirstPhase;
    public UISeekMiddleState m_UISeekMiddleState;

    private int m_CurrentLevel = -1;
    private bool m_IsSelfPlaying;
    private long m_EndTimestamp;

    private static SubGameFindSomething? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameFindSomething>();

    /// <summary>Reports what the player has done with an item, for usage statistics.</summary>
    /// <param name="picture">The ID of the item's picture.</param>
    internal static void Track(string eventName, int picture)
    {
        if (Game?.FindSomethingInfo is not { } info) return;
        var report = new Dictionary<string, string>
        {
            ["game_room_id"] = HostAppInfo.Instance.GameRoomId,
            ["game_level"] = info.Level.ToString(),
            ["pic_id"] = picture.ToString(),
        };
        // CurrentStage may lie outside the list, in which case the report goes out without
        // targets.
        if (info.CurrentStage >= 0 && info.CurrentStage < info.Stages.Count)
        {
            // Index() counts from 0 but the keys from 1: a first target with KeyId 7, Count 3 and
            // Finish 1 becomes targets1 = "7_3_1".
            foreach (var (number, target) in info.Stages[info.CurrentStage].Targets.Index())
                report[$"targets{number + 1}"] = $"{target.KeyId}_{target.Count}_{target.Finish}";
        }
        TrackPointManager.TrackPoint(eventName, report);
    }

    public void PlayBgMusic(bool isOn)
    {
        // Stopping first keeps a second call with true from laying another loop over the running
        // one. It also makes a call with false a plain stop.
        SoundManager.Instance.StopEffectMusic(Music);
        if (isOn && SubGameManager.IsSubGameAudioOn()) SoundManager.Instance.PlayEffectMusic(Music, loop: true, volume: 0.5f);
    }

    public void OnClickMagnifying()
    {
        if (!m_IsSelfPlaying) return;
        // The pattern fails for missing level info as well as for a count of 0, so both show the
        // hint and send no request.
        if (Game?.FindSomethingInfo is not { MagnifierCount: > 0 })
        {
            Util.ShowFlyText("道具个数不足");
            return;
        }
        GameService.Instance.OnCSFindSomethingMagnifier(
            reply =>
            {
                // The reply names the item by its uuid, and the use is tracked only if that item
                // is still in the dictionary.
                if (m_SeekTargetDic.TryGetValue(reply.ItemUuid, out var item))
                    Track(TrackPointManager.EVENT_GAME_SEEK_ITME_LOOK, item.PicId);
            },
            (code, message) =>
            {
                if (code == "OBE-709" || message == "find something magnifier in cd") Util.ShowFlyText("道具正在CD中，请稍后重试");
                else if (code == "OBE-704" || message == "find something not enough magnifier") Util.ShowFlyText("道具个数不足");
            });
    }

    public void OnClickQuit()
    {
        if (!m_IsSelfPlaying) return;
        UIManager.Instance.OpenPopWindow(
            UIDef.FindSomethingExit,
            question => AutoClose.When(question, () => Game?.FindSomethingInfo?.State != DefProto.FindSomething.Types.State.Running));
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        itemTemplate.IsActive = targetTemplate.Object.IsActive = false;
        if (Game is { } game) game.showGiftView = SetGiftMaskVisible;
        SetUpOpponentProgress();
        // Covers a level that was pushed before this screen existed, since its event has already
        // been dispatched. m_CurrentLevel is still -1 here, so BeginLevel runs.
        UpdateData();
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.FindSomethingInfoInit, FindSomethingInfoInit);
        events.AddListener(EventType.FindSomethingGiftEndPush, OnGiftEndPush);
        events.AddListener<SCFindSomethingFlushPush>(EventType.FindSomethingInfoUpdate, FindSomethingInfoUpdate);
        events.AddListener<SCFindSomethingSlideUpdate>(EventType.FindSomethingSlideUpdate, SCFindSomethingSlideUpdate);
        events.AddListener<Event>(EventType.OnFennikGiftEvent, OnGiftEvent);
    }

    protected override void OnStart()
    {
        waiting.IsActive = Game?.FindSomethingInfo is null;
        scroll.Object.IsActive = !waiting.IsActive;
    }

    protected override void OnDestroy()
    {
        // CheckNull has to come first, because Game goes through SubGameManager.Instance.
        if (!SubGameManager.CheckNull() && Game is { } game) game.showGiftView = null;
    }

    protected override void OnFrame()
    {
        if (Game is not { FindSomethingInfo: { } info } game) return;
        if (room != Room) FitPicture();
        if (m_IsSelfPlaying)
        {
            // An id of 0 means that nobody is scrolling, so it must not count as another player.
            var isOthers = game.CurrentSlidePlayerId != 0 && game.CurrentSlidePlayerId != DataManager.Instance.uid;
            // Tell the player that someone else is scrolling, unless they can see the whole picture anyway.
            otherSlides.IsActive = isOthers && scroll.Most > 0;
            // The lock is left alone while isFinding is set. Spectators don't get here and keep
            // the lock from FindSomethingInfoInit.
            if (!isFinding) scroll.IsLocked = isOthers;
        }
        UpdateClock(info.State);
        CheckEndGift();
    }

    private void FindSomethingInfoInit()
    {
        if (Game?.FindSomethingInfo is not { } info) return;
        // Makes the level differ from any remembered one, so that UpdateData rebuilds the picture
        // even if the same level number is pushed again, as when level 3 is replayed.
        m_CurrentLevel = -1;
        clock.Color = Color.White;
        waiting.IsActive = false;
        scroll.Object.IsActive = true;
        m_IsSelfPlaying = Game.IsSelfPlaying();
        watching.IsActive = !m_IsSelfPlaying;
        scroll.IsLocked = !m_IsSelfPlaying;
        // Before the start time this only stops the music. UISeekFirstPhase starts it when its
        // countdown ends.
        PlayBgMusic(info.StartTimestamp < TimeUtil.GetServerTimeStampToMilliseconds());
        ShowMagnifierCount();
        UpdateData();
    }

    /// <summary>Shows how many magnifiers the players have left.</summary>
    private void ShowMagnifierCount() => magnifierCount.Value = $"{Game?.FindSomethingInfo?.MagnifierCount ?? 0}";

    private void UpdateData()
    {
        if (Game is not { } game) return;
        if (game.FindSomethingInfo is not { } info)
        {
            // Players who arrive after the end of the game return to the lobby, because there is nothing left to see.
            if (game.FindSomethingFlushInfo is { State: State.Win or State.Failed }) App.QuitToGameEntry();
            return;
        }
        if (info.Level != m_CurrentLevel) BeginLevel(info);
        m_CurrentLevel = info.Level;
        if (info.State == State.Win) OnLevelWon(game);
        else if (info.State == State.Failed) OnLevelLost(game);
        m_LevelTxt.Value = $"关卡{info.Level}";
        // The clock is set again only when the end time has changed. While m_LockTime is set, the
        // new end is stored but the displayed time isn't touched here.
        if (info.EndTimestamp != m_EndTimestamp)
        {
            m_EndTimestamp = info.EndTimestamp;
            if (!m_LockTime) SetTime(GetSecondsLeft());
        }
        UpdateTargetList(info);
    }

    private void BeginLevel(SCFindSomethingInfoPush info)
    {
        FormTeamDataManager.Instance.TrackPointGameStart();
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingWaitClose);
        ResetGiftState();
        CreateImageData(info);
        m_CurrentStateIndex = info.CurrentStage;
        // False when the level is already under way, for example after joining late. The
        // announcement is then hidden instead of shown.
        var isNew = TimeUtil.GetServerTimeStampToMilliseconds() < info.StartTimestamp;
        // In a new level, the magnifier can be used at once.
        if (isNew) m_MagnifyingCanUseTime = 0;
        m_UISeekFirstPhase.SetData(isNew ? info : null);
        if (info.Gift.ContainsKey(DataManager.Instance.uid)) ShowGiftIcon(null);
    }

    private void OnLevelWon(SubGameFindSomething game)
    {
        var offer = game.FindSomethingFlushInfo?.Gift.GetValueOrDefault(DataManager.Instance.uid);
        // The offer is read now, but showGiftIcon only after the delay. Without an offer the win
        // window opens. With one, EndGift runs at once if showGiftIcon is set by then, and is
        // otherwise left in showGiftIconCall.
        this.RunAfter(WinDelay, () =>
        {
            if (offer is null) UIManager.Instance.OpenPopWindow(UIDef.FindSomethingWin);
            else if (showGiftIcon) EndGift(offer);
            else showGiftIconCall = () => EndGift(offer);
        });
        FormTeamDataManager.Instance.TrackPointGameResult(FormTeamDataManager.ResultEnum.Win, -1);
    }

    private void OnLevelLost(SubGameFindSomething game)
    {
        // A FailedFoundItem of 0 means that there is no item to move to. The move starts before
        // the delayed window opens.
        if (game.FindSomethingFlushInfo is { FailedFoundItem: not 0 } last) MoveToTarget(last.FailedFoundItem);
        giftIcon.Hide();
        this.RunAfter(LoseDelay, () => UIManager.Instance.OpenPopWindow(UIDef.FindSomethingLose));
        FormTeamDataManager.Instance.TrackPointGameResult(FormTeamDataManager.ResultEnum.Lost, -1);
    }
}
