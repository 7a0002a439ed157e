/*
 * Connects server states with the barrels in the scene and handles the local player's part in a
 * game. PopUpBucketStateUpdate passes each state to its PopUpBucketItem, then sets up movement,
 * voice, camera and window if the local player takes part. Once a result has been shown, the item
 * announces the end of its animation, and RestSelfFreeze lets the player move again. The flag
 * PopUpBucketIsAnimation in ParkDataManager is shared with the items and with MainUI, which hides
 * its buttons while it is set.
 */
using DefProto;

namespace Client;

/// <summary>Manages the park's pop-up buckets. These are barrels for two players, who insert swords as opponents or as a team.</summary>
[Rides(FacilityType.TpopUpBucket, EventType.ParkPopUpBucketStateUpdate, CanWalkAway = true)]
public sealed class PopUpBucketControl : Component, IRide<PopUpBucketState>
{
    private readonly Dictionary<int, PopUpBucketItem> m_PopUpBucketItemDic = [];
    private ParkOnVergePanel? m_UIPopWindow;
    /// <summary>
    /// Makes sure that the voice room is joined once and left once, even over several games in a
    /// row.
    /// </summary>
    private bool m_IsInVoice;

    public void ExitFacilityVoice()
    {
        if (!m_IsInVoice) return;
        m_IsInVoice = false;
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.ExitFacilityVoice();
    }

    protected override void OnStart()
    {
        foreach (var bucket in World.FindAll<PopUpBucketItem>())
        {
            bucket.Control = this;
            // If two barrels share an id, the first one found is kept.
            m_PopUpBucketItemDic.TryAdd(bucket.m_BuildingId, bucket);
        }
        var events = EventDispatcher.Instance;
        events.AddListener<int>(EventType.ParkPopUpBucketItemClick, ParkPopUpBucketItemClick);
        events.AddListener<IDictionary<int, PopUpBucketState>>(EventType.ParkPopUpBucketStateUpdate, PopUpBucketStateUpdate);
        events.AddListener<bool>(EventType.ParkPopUpBucketAnimationCompleted, RestSelfFreeze);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
    }

    protected override void OnDestroy()
    {
        // The singletons may already be gone when the scene is torn down.
        if (EventDispatcher.CheckNull()) return;
        var events = EventDispatcher.Instance;
        events.RemoveListener<int>(EventType.ParkPopUpBucketItemClick, ParkPopUpBucketItemClick);
        events.RemoveListener<bool>(EventType.ParkPopUpBucketAnimationCompleted, RestSelfFreeze);
        // Otherwise the flag could outlast the scene and keep the bucket buttons hidden.
        if (!ParkDataManager.CheckNull()) ParkDataManager.Instance.PopUpBucketIsAnimation = false;
    }

    /// <summary>Asks the server for a seat at a pop-up bucket.</summary>
    private static void ParkPopUpBucketItemClick(int bucketId) =>
        GameService.Instance.OnSendCSFacilityReady(FacilityType.TpopUpBucket, bucketId, err: RefusalTexts.ShowSeatRefusal);

    /// <summary>
    /// A game runs from when a mode is chosen until a result arrives. A missing state counts as not
    /// running.
    /// </summary>
    private static bool IsGameRunning(PopUpBucketState? state) => state is { ModelType: not ModelType.Mtidle, Result: null };

    /// <summary>Lets the player move again after a game, unless another game has already begun.</summary>
    private void RestSelfFreeze(bool isDone)
    {
        if (!IsGameRunning(ParkDataManager.Instance.GetPopUpBucketPlayerId())) GameManager.Instance.EndTask(this);
    }

    private void OnExitScene(SceneType next)
    {
        // Moving from the park to the park keeps the voice room.
        if (next != SceneType.ParkScene) ExitFacilityVoice();
    }

    public static IEnumerable<long> GetRiderUids(PopUpBucketState state) => state.PlayerId.Values;

    private void PopUpBucketStateUpdate(IDictionary<int, PopUpBucketState> changedStates)
    {
        // Update all barrels first, including those of other players. The rest of the method
        // concerns only the local player's game.
        foreach (var (id, state) in changedStates.OrderBy(pair => pair.Key))
            if (m_PopUpBucketItemDic.TryGetValue(id, out var bucket)) bucket.SetData(state);
        var own = changedStates.Values.LastOrDefault(state => state.PlayerId.Values.Contains(DataManager.Instance.uid));
        if (own is null || !m_PopUpBucketItemDic.TryGetValue(own.Id, out var mine)) return;
        // An idle barrel or a player who went offline means that there is no further turn to wait
        // for.
        if (own.ModelType == ModelType.Mtidle || own.Result is { Offline: true })
        {
            HideSelectPanel();
            return;
        }
        // Holds the player in place until RestSelfFreeze or HideSelectPanel ends the task.
        if (IsGameRunning(own)) GameManager.Instance.BeginTask(this, ScreenControls.Moving);
        // Players who start another game are already in their voice room.
        if (!m_IsInVoice) JoinVoiceRoom(own);
        // Turn the camera so that the barrel is on the left, because a window covers the right side.
        var forward = mine.m_MiddleTransform.Transform.Forward;
        // The player under key 0 looks along the barrel's forward direction and the other one
        // looks the opposite way.
        CameraController.Instance?.SetPopUpBucketView(own.PlayerId.GetValueOrDefault(0) == DataManager.Instance.uid ? forward : -forward);
        // With a result, close only the window. HideSelectPanel would also end the task and free
        // the player while the result is still being shown.
        if (own.Result is null) ShowSelectPanel(own);
        else ClosePanel();
    }

    private void JoinVoiceRoom(PopUpBucketState state)
    {
        // Players who aren't in the scene come back as null, and OfType leaves them out.
        var players = state.PlayerId.Values.Select(GameManager.Instance.GetPlayer)
            .OfType<Player>()
            .ToDictionary(player => player.playerData.uid, player => player.playerData);
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is { } park)
        {
            park.EnterFacilityVoice(state.ChannelUid, players, true);
            park.CloseMap();
        }
        m_IsInVoice = true;
    }

    private void ShowSelectPanel(PopUpBucketState state)
    {
        // An open window gets later states through its own listener, so it is not opened again.
        if (m_UIPopWindow.IsAlive()) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIParkOnVerge, window =>
        {
            m_UIPopWindow = window as ParkOnVergePanel;
            m_UIPopWindow?.InitData(state);
        });
        // Stays set beyond the player's choices, until the item has finished showing the result.
        ParkDataManager.Instance.PopUpBucketIsAnimation = true;
    }

    private void HideSelectPanel()
    {
        if (!m_UIPopWindow.IsAlive()) return;
        // No animation will follow here to end the task, so end it now. If the flag is already
        // cleared, RestSelfFreeze has had its turn.
        if (ParkDataManager.Instance.PopUpBucketIsAnimation) GameManager.Instance.EndTask(this);
        ClosePanel();
    }

    private void ClosePanel()
    {
        if (m_UIPopWindow.IsAlive()) m_UIPopWindow.Close();
        m_UIPopWindow = null;
    }
}
