using DefProto;

namespace Client;

/// <summary>
/// A pop-up bucket, which is a barrel with twelve holes for swords. One hole is a trap that throws out the puppet or player in the barrel.
/// </summary>
public sealed partial class PopUpBucketItem : Component, IHasInteractiveTip
{
    public int m_BuildingId;

    /// <summary>The two seats next to the barrel.</summary>
    public SceneObject[] m_Transform = [];
    public SceneObject m_MiddleTransform;

    /// <summary>Where players stand after they have got up.</summary>
    public SceneObject m_LeaveTrans;

    /// <summary>The swords, one for each hole.</summary>
    public SceneObject[] m_Swords = [];

    /// <summary>The part that flies up when a player hits the trap. It carries the puppet's head, or a player.</summary>
    public SceneObject m_HeadParentTrans;
    public SceneObject m_HeadTrans;
    public SoundSource m_PopSound;

    private PopUpBucketState? m_RecordPopUpBucketState;
    private long m_InMiddlePlayer;
    private int m_InMiddlePlayerIndex;

    [NotASetting]
    public PopUpBucketControl? Control { get; set; }

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(m_MiddleTransform, Global.TAG_PopUpBucket)];

    public void SetData(PopUpBucketState state)
    {
        var isTogether = state.ModelType == ModelType.MtpopUpBucket2;
        ShowSwords(state);
        if (isTogether) SetInMiddlePlayer(state);
        else if (state.ModelType == ModelType.MtpopUpBucket1) m_InMiddlePlayer = 0;
        if (state.KnifeInHole.Count == 0 && !m_IsStartMoveUp) m_HeadParentTrans.Transform.LocalPosition = default;
        if (state.Result is not null)
        {
            // Look for the player in the new state, because showing a result clears the saved one.
            ShowResult(state, IsSelfIn(state));
            return;
        }
        var isSelfPlaying = IsSelfIn(m_RecordPopUpBucketState);
        // Show the puppet if the players are opponents, if the puppet is flying, or if no one is sitting at the barrel.
        m_HeadTrans.IsActive = state.ModelType == ModelType.MtpopUpBucket1
            || state.PlayerId.Count == 0
            || (m_IsStartMoveUp && m_InMiddlePlayer == 0);
        SeatPlayers(state, isSelfPlaying);
        m_RecordPopUpBucketState = state;
        if (isTogether) SetInMiddlePlayerPosition();
        if (isSelfPlaying && isTogether && state.NextPlayerId != DataManager.Instance.uid) ShowDangerHint(state);
    }

    protected override void OnStart()
    {
        foreach (var sword in m_Swords) sword.IsActive = false;
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
    }

    private static bool IsSelfIn(PopUpBucketState? state) => state?.PlayerId.Values.Contains(DataManager.Instance.uid) == true;

    private static void ShowDangerHint(PopUpBucketState state)
    {
        if (state.KnifeInHole.Count == 0) return;
        Util.ShowFlyText(state.LastHoleMessage switch
        {
            PopUpBucketState.Types.MessageType.NotSafe => "这把剑插进来后你感到些许不安，危险好像有些近了",
            PopUpBucketState.Types.MessageType.Dangerous => "这把剑插进来后你感到一阵寒意，似乎刚刚逃过了什么危险",
            _ => "这把剑很容易就插了进来，一切都很安全",
        });
    }

    private void ShowSwords(PopUpBucketState state)
    {
        foreach (var hole in state.KnifeInHole)
        {
            if (hole < 0 || hole >= m_Swords.Length || m_RecordPopUpBucketState?.KnifeInHole.Contains(hole) == true) continue;
            var sword = m_Swords[hole];
            sword.IsActive = true;
            sword.Get<Animator>()?.Play("Stab");
        }
    }

    private void SetInMiddlePlayer(PopUpBucketState state)
    {
        foreach (var (seat, uid) in state.PlayerId.OrderBy(pair => pair.Key))
            if (uid != state.NextPlayerId) (m_InMiddlePlayer, m_InMiddlePlayerIndex) = (uid, seat);
    }

    private void SeatPlayers(PopUpBucketState state, bool isSelfPlaying)
    {
        var before = m_RecordPopUpBucketState?.PlayerId;
        foreach (var (seat, uid) in before ?? [])
        {
            if (state.PlayerId.GetValueOrDefault(seat) == uid) continue;
            ResetPlayerPosition(uid);
            if (isSelfPlaying) Control?.ExitFacilityVoice();
        }
        foreach (var (seat, uid) in state.PlayerId)
            if (before?.GetValueOrDefault(seat) != uid) SetPlayerPosition(uid, seat);
    }

    private void SetPlayerPosition(long uid, int seatIndex)
    {
        if (uid == m_InMiddlePlayer) return;
        if (seatIndex < 0 || seatIndex >= m_Transform.Length || GameManager.Instance.GetPlayer(uid) is not { } player) return;
        player.SitDown(m_Transform[seatIndex].Transform);
        if (player is SelfPlayer) ShowBothPlayers();
    }

    /// <summary>Turns the camera so that the barrel doesn't hide the other player.</summary>
    private static void ShowBothPlayers()
    {
        if (GameManager.Instance.selfPlayer is { IsCarried: true } self)
            CameraController.Instance?.TurnSlowly(self.Transform.Right, pitch: 0);
    }

    /// <summary>When players play together, puts one of them into the barrel. The other one has to free them.</summary>
    private void SetInMiddlePlayerPosition()
    {
        if (m_InMiddlePlayer == 0
            || GameManager.Instance.GetPlayer(m_InMiddlePlayer) is not { } player
            || player.Transform.Parent == m_HeadParentTrans.Transform)
            return;
        if (player is SelfPlayer) player.SetCollisionsEnabled(false, this);
        player.SitDown(m_HeadParentTrans.Transform, SittingPose.Standing);
    }

    private void MovePlayerOutOfBarrel()
    {
        var uid = m_InMiddlePlayer;
        m_InMiddlePlayer = 0;
        if (uid == 0) return;
        if (uid == DataManager.Instance.uid) GameManager.Instance.selfPlayer?.SetCollisionsEnabled(true, this);
        SetPlayerPosition(uid, m_InMiddlePlayerIndex);
    }

    private void ResetPlayerPosition(long uid)
    {
        if (uid == m_InMiddlePlayer) m_InMiddlePlayer = 0;
        if (GameManager.Instance.GetPlayer(uid) is { } player)
        {
            if (player is SelfPlayer self) self.SetCollisionsEnabled(true, this);
            player.GetUp(m_LeaveTrans.Transform.Position);
        }
        if (uid != DataManager.Instance.uid) return;
        ParkDataManager.Instance.PopUpBucketIsAnimation = false;
        if (Control is not null) GameManager.Instance.EndTask(Control);
    }

    /// <summary>Seats players who appear in the park after the server has assigned their seats.</summary>
    private void OnPlayerJoinScene(List<Player> players)
    {
        if (m_RecordPopUpBucketState is not { } state) return;
        foreach (var (seat, uid) in state.PlayerId)
            if (players.Exists(player => player.playerData.uid == uid)) SetPlayerPosition(uid, seat);
        if (state.ModelType == ModelType.MtpopUpBucket2) SetInMiddlePlayerPosition();
    }
}
