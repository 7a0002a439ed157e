using DefProto;

namespace Client;

/// <summary>A bench, a deck chair or a swing in the park. The server decides which place each player gets.</summary>
[Rides(FacilityType.Tbench, EventType.ParkBenchesStateUpdate, CanWalkAway = true)]
public sealed class ParkChairControl : Component, IHasInteractiveTip, IRide<BenchState>
{
    private const float SwingingTime = 12;

    public int m_BuildingId;
    public ChairType m_ChairType;

    /// <summary>The places to sit, in the same order as on the server.</summary>
    public SceneObject[] m_SitTrans = [];

    /// <summary>Where players stand after they have got up.</summary>
    public SceneObject? m_LeaveTrans;
    public SceneObject m_CenterObj;

    private readonly Dictionary<int, long> seated = [];
    private ParkSwingAnimator? m_ParkSwingAnimator;
    private int m_MaxCount;

    public enum ChairType
    {
        None = 0,
        Bench = 1,
        DeckChair = 2,
        Swing = 3,
    }

    public SceneObject CenterObj => m_CenterObj;

    /// <summary>Seats without an ID are only decoration.</summary>
    public IEnumerable<(SceneObject Thing, string Type)> Tips => m_BuildingId == 0 ? [] : [(m_CenterObj, Global.TAG_PARKCHAIR)];

    public void OnClickChairTip() =>
        GameService.Instance.OnSendCSChairFacilityStart(FacilityType.Tbench, m_BuildingId, m_MaxCount, err: RefusalTexts.ShowSeatRefusal);

    public void SetBenchesState(IDictionary<int, BenchState>? changedStates)
    {
        if (changedStates?.TryGetValue(m_BuildingId, out var state) != true || state is null) return;
        foreach (var (place, uid) in seated.ToArray())
        {
            if (state.PlayerId.GetValueOrDefault(place) == uid) continue;
            seated.Remove(place);
            LeaveChair(uid);
        }
        foreach (var (place, uid) in state.PlayerId)
            if (!seated.ContainsKey(place) && GetOnChair(place, uid)) seated.Add(place, uid);
        m_ParkSwingAnimator?.SetServerTime(state);
    }

    /// <summary>Seats a player. Returns false if the seat doesn't exist, or the player isn't in the scene yet.</summary>
    public bool GetOnChair(int seatIndex, long uid)
    {
        if (seatIndex < 0 || seatIndex >= m_SitTrans.Length || GameManager.Instance.GetPlayer(uid) is not { } player) return false;
        if (player is SelfPlayer self)
        {
            if (m_ChairType == ChairType.Swing) self.SetCollisionsEnabled(false, this);
            if (m_LeaveTrans is { } exit) self.ReportSeatedPosition(Transform.Position, exit.Transform.Position);
            // Show players in deck chairs from the side. From the front, the camera would see only the soles of their feet.
            CameraController.Instance?.ShowPlayerFace(Transform.Forward, m_ChairType == ChairType.DeckChair ? 60 : 20);
        }
        player.SitDown(
            m_SitTrans[seatIndex].Transform,
            m_ChairType switch { ChairType.None => SittingPose.Standing, ChairType.DeckChair => SittingPose.Lying,
                _ => SittingPose.Sitting });
        if (m_ChairType == ChairType.Swing) player.Laugh(SwingingTime);
        return true;
    }

    public void LeaveChair(long uid)
    {
        if (m_LeaveTrans is not { } exit)
        {
            World.Log.Error("ParkChairControl LeaeChair m_LeaveTrans is null...");
            return;
        }
        if (GameManager.Instance.GetPlayer(uid) is not { } player) return;
        if (m_ChairType == ChairType.Swing && player is SelfPlayer self) self.SetCollisionsEnabled(true, this);
        player.GetUp(exit.Transform.Position);
        if (player is SelfPlayer) CameraController.Instance?.StopShowingPlayerFace(Transform.Forward);
    }

    protected override void OnStart()
    {
        m_MaxCount = m_SitTrans.Length;
        if (m_ChairType == ChairType.Swing) m_ParkSwingAnimator = Object.Find("Swing")?.Get<ParkSwingAnimator>();
        EventDispatcher.Instance.AddListener<IDictionary<int, BenchState>>(EventType.ParkBenchesStateUpdate, SetBenchesState);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    public static IEnumerable<long> GetRiderUids(BenchState state) => state.PlayerId.Values;

    /// <summary>Seats players who appear in the park after the server has assigned their seats.</summary>
    private void OnPlayerJoinScene(List<Player> players) => SetBenchesState(ParkDataManager.Instance.Benches);

    private void OnPlayerExitScene(List<Player> players)
    {
        foreach (var (place, uid) in seated.ToArray())
            if (players.Exists(player => player.playerData.uid == uid)) seated.Remove(place);
    }
}
