/*
 * Runs the puzzle scene from events that the constructor subscribes to. OnPuzzleUpdated compares
 * each update with Data.RecordLastInfo: without one it builds the level in SetUpLevel, otherwise
 * it changes the row through UpdateMiddleItems. OnPlayerAction shows pick-ups and throws by either
 * player. These paths share a dictionary of items by uid, so an item keeps its object as it moves
 * from pile to hands to row.
 */
using DefProto;
using EAction = DefProto.EliminateDef.Types.EAction;
using EState = DefProto.EliminateDef.Types.EState;

namespace Client;

/// <summary>The scene of the matching puzzle. Two players remove items by throwing three identical ones into the middle.</summary>
[SceneController(SceneType.EliminateScene), SceneController(SceneType.EliminateScene2)]
public sealed partial class SceneEliminateController : SceneController
{
    /// <summary>Milliseconds from the start of a throw until the item leaves the player's hands.</summary>
    private const int SwingTime = 500;
    private const float RulesTime = 8;

    /// <summary>
    /// Fixed for the life of the controller. The start positions, the pile grid and the camera
    /// turns depend on it.
    /// </summary>
    private readonly bool m_IsNewScene = SceneMan.Instance.GetActiveSceneType() == SceneType.EliminateScene2;
    private readonly SceneObject? m_EffectObj = World.Current.FindByName("Effects");
    private readonly SceneObject m_EliminateParent;
    private SceneType lastSceneType = SceneType.None;
    /// <summary>
    /// Zero until SetUpLevel has seen the players. The smaller uid plays on the left.
    /// </summary>
    private long m_MinPlayerUid;
    private long m_MaxPlayerUid;

    public SceneEliminateController() : base(SceneType.EliminateScene)
    {
        GameManager.Instance.StopSceneInvitee = true;
        // Makes the first update build the level instead of comparing it with a row from an
        // earlier game.
        Data.RecordLastInfo = null;
        SetWinEffectState(false);
        new SceneObject("EliminateRaycaster").Add<EliminateRaycaster>();
        m_EliminateParent = new SceneObject("EliminateItem");
        var events = EventDispatcher.Instance;
        events.AddListener<SCEliminateInfoPush>(EventType.EliminateInfoUpdate, OnPuzzleUpdated);
        events.AddListener<SCEliminateActionPush>(EventType.EliminateActionUpdate, OnPlayerAction);
        events.AddListener<SCEliminateLevelPush>(EventType.EliminateLevelUpdate, EliminateLevelUpdatePush);
        events.AddListener<long>(EventType.EliminatePickUpCompleted, EliminatePickUpCompleted);
        events.AddListener(EventType.SelfPlayerFirstSetPosition, SelfFirstSetPos);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
    }

    private static EliminateDataManager Data => EliminateDataManager.Instance;

    public override void Clear()
    {
        Data.EliminateVoiceChanel = "";
        ExitVoice();
    }

    public void SetWinEffectState(bool show) => m_EffectObj?.SmartSetActive(show);

    private static void PlaySound(string name) =>
        SoundManager.Instance.PlayEffectMusic($"Assets/Art_Demo/Environment/Eliminate/Sound/{name}.mp3");

    private void OnEnterScene(SceneType previousScene) => lastSceneType = previousScene;

    private void SelfFirstSetPos()
    {
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.Tpuzzle, ParkGuide.Types.FacilityRecordType.FrtPlayed);
        SelfJoinVoice();
    }

    private void OnPuzzleUpdated(SCEliminateInfoPush push)
    {
        if (push.State == EState.Sfailed) Lose(push);
        else if (push.State == EState.Ssuccess) Win(push);
        // Needs RecordLastInfo to be the previous update still, so the data manager may replace it
        // only after this handler has run. A change from failed to running rebuilds the level,
        // while running to running only updates the row.
        var hasRestarted = push.State == EState.Srunning && Data.RecordLastInfo is { State: EState.Sfailed or EState.Ssuccess };
        if (hasRestarted) ResetLevel();
        if (Data.RecordLastInfo is { } last)
        {
            UpdateMiddleItems(push, last);
        }
        else
        {
            SetUpLevel(push);
            // A first update after coming from anywhere but the park isn't tracked as a new play.
            if (hasRestarted || lastSceneType == SceneType.ParkScene) TrackPlay(push);
        }
        SelfJoinVoice();
    }

    private void SetUpLevel(SCEliminateInfoPush push)
    {
        Data.CanMove = true;
        foreach (var uid in push.Mates.Keys)
        {
            // Without the case for zero, the minimum would stay 0. With uids 12 and 7 it goes 0,
            // 12, 7, and the maximum 0, 12, 12.
            m_MinPlayerUid = m_MinPlayerUid == 0 ? uid : Math.Min(m_MinPlayerUid, uid);
            m_MaxPlayerUid = Math.Max(m_MaxPlayerUid, uid);
        }
        ResetPlayerPos();
        // Comes before InitItems, which skips uids that already have an object, so that an item in
        // a player's hands isn't put on a pile too.
        foreach (var (uid, mate) in push.Mates)
            if (mate.PickedUp is { } carried) ShowCarriedItem(uid, carried);
        TimerScheduler.Instance.CallInNextFrame(() =>
        {
            // The scene may have been left since the last frame.
            if (!IsCurrent) return;
            if (push.Mates.TryGetValue(m_MinPlayerUid, out var left)) InitItems(true, left);
            if (push.Mates.TryGetValue(m_MaxPlayerUid, out var right)) InitItems(false, right);
        });
        PlaceMiddleItems(push.CheckList);
        // Show the rules on the first level, because the invited player hasn't read the game's description.
        if (push.Level == 1) Util.ShowFlyText("点物品抱起来，扔到中间，和队友凑齐三件相同的就能消除", RulesTime);
    }

    private void ShowCarriedItem(long uid, EliminateDef.Types.Goods carried)
    {
        var item = FindOrCreateItem(carried, isFrozen: true);
        if (GameManager.Instance.GetPlayer(uid) is { } player) PickAction(player, carried, isInit: true);
        // The mate's item must not change this player's buttons or selected item.
        if (uid != DataManager.Instance.uid) return;
        Data.SelectEliminageItem = item;
        GameManager.Instance.mainUI?.canvasInput.SetInputBtnState(false, false, false, true);
    }

    private void OnPlayerAction(SCEliminateActionPush push)
    {
        if (GameManager.Instance.GetPlayer(push.PlayerId) is not { } player || push.Goods is not { } goods) return;
        if (push.Action == EAction.ApickUp)
        {
            PickAction(player, goods, isInit: false);
            return;
        }
        if (push.Action != EAction.Athrow) return;
        // The player's own throw animation began with the tap, so only the mate's is started here.
        if (player.isSelf) PlaySound("Throw2");
        else player.Throw();
        var item = FindOrCreateItem(goods, isFrozen: true);
        // Waits for the rest of the swing. If the push for the player's own throw comes 200 ms
        // after its start, 500 - 200 = 300 ms are left, and after 700 ms none. The mate's swing
        // starts now and takes the full 500 ms.
        RunAfter(Math.Max(SwingTime - (player.isSelf ? (int)(Data.TimeSinceThrowStart * 1000) : 0), 0), () =>
        {
            // Skips the flight if the item has been destroyed, is in the row already, or has less
            // than a millisecond to get there.
            if (!item.IsAlive() || item.IsInMiddle || push.ActionEndTimestamp - TimeUtil.GetServerTimeStampToMilliseconds() < 1) return;
            // Keeps its place, so that the flight starts from the hands.
            item.Object.SetParent(m_EliminateParent, keepPlace: true);
            item.Transform.LocalScale = Vector3.One;
            item.ThrowMoveUp(GetMiddlePosition(push.CheckListIndex), push.ActionEndTimestamp);
        });
    }

    private void PickAction(Player player, EliminateDef.Types.Goods goods, bool isInit)
    {
        // The player's own animation comes from the callback in Player.PickUp, except when an item
        // is already carried as the level is set up.
        if (!player.isSelf || isInit) player.ShowPickUpAction();
        if (FindOrCreateItem(goods) is not { } item || player.TwoHandThrowPointObj is not { } hands) return;
        item.Object.SetParent(hands);
        item.Transform.ResetLocalTransform();
        item.EnbaleRigibodyGravity(false);
    }

    private void EliminatePickUpCompleted(long uid)
    {
        if (!m_EliminateItemDic.TryGetValue(uid, out var item) || !item.IsAlive) return;
        Data.SelectEliminageItem = item;
        // The raycaster pauses while an item is carried, so it wouldn't remove the outline itself.
        item.ShowOutline(false);
    }

    private void TrackPlay(SCEliminateInfoPush push) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_PARK_PLAY, ("game_type", nameof(FacilityType.Tpuzzle)), ("together_uid", Data.OtherPlayerUid),
        ("start_uid", Data.InviterPlayerUid), ("cost", "0"), ("room_id", Data.EliminateVoiceChanel), ("param1", push.Level));
}
