using DefProto;

namespace Client;

/// <summary>The scene controller for the park. The code for each ride is in a file of its own.</summary>
[SceneController(SceneType.ParkScene)]
public sealed partial class SceneParkController : SceneController
{
    public const float SeaLevelYAxis = -14.6f;

    private const float HintTime = 0.5f;

    private UIPopWindow? parkFacilityInviteeController;
    private UIPopWindow? uiParkMap;

    public SceneParkController() : base(SceneType.ParkScene)
    {
        var events = EventDispatcher.Instance;
        foreach (var invitation in ParkFacilityInviteeController.Invitations)
            events.AddListener<SCFacilityInvitePush>(invitation, OnParkInvite);
        events.AddListener<SCGroupPush>(EventType.GroupInfoPush, OnGroupInfoPush);
        events.AddListener(EventType.TakeWishingStart, OnTakeWishingStart);
        events.AddListener(EventType.OnStartBecomeCouple, StartBecomeCouple);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, EndCeremonyIfPartnerLeft);
        AllowInvitationsAfterLoading();
        (lastStageOpenState, lastActState) = (DataManager.Instance.stageOpen, DataManager.Instance.activityState);
        InitPrice();
        trainController = new TrainController(this);
        boatController = new DoubleBoatController(this);
        // Boats and chess pieces follow the positions that players send, so they could push others around.
        foreach (var layer in new[] { "Boat", "Chessman" })
            World.Current.Physics.Pass(Layer.GetOrCreate("Player"), Layer.GetOrCreate(layer));
    }

    public TrainController trainController { get; }

    /// <summary>Whether the stage, where players sing, was open at the last update.</summary>
    public bool lastStageOpenState { get; private set; }

    public ActivityState lastActState { get; private set; }

    public override void Clear()
    {
        ceremony?.End();
        trainController.Clear();
        airDropController.Clear();
        boatController.Clear();
        // A player who leaves the park during a ride also leaves the ride's voice room.
        if (isInFacilityVoice) ExitFacilityVoice();
        CloseMap();
    }

    public void OnClickMap() => UIManager.Instance.OpenPopWindow(UIDef.UIParkMap, window => uiParkMap = window, this);

    public void OnMapClose() => uiParkMap = null;

    public void CloseMap()
    {
        if (uiParkMap.IsAlive()) uiParkMap.Close();
        uiParkMap = null;
    }

    public void OnClickNotice(SceneObject board) => UIManager.Instance.OpenPopWindow(UIDef.UIParkNotice);

    /// <summary>Tells the player when the stage has opened, or when teams are formed for a contest.</summary>
    public void ActivityNotice(Activity? activity)
    {
        if (activity is null) return;
        var (isOpen, phase) = (activity.StageState == Stage.Types.State.Open, (ActivityState)(int)activity.Phase);
        if (isOpen && !lastStageOpenState) Util.ShowFlyText("您的家族已开启舞台，快去参与吧");
        else if (phase == ActivityState.Ready && lastActState != ActivityState.Ready) Util.ShowFlyText("您的家族已开始活动组队，快去参与吧");
        (lastStageOpenState, lastActState) = (isOpen, phase);
    }

    /// <summary>Shows an invitation to a ride when the player is free, or removes one that was withdrawn.</summary>
    private void OnParkInvite(SCFacilityInvitePush push)
    {
        if (push.Cancel)
            GameManager.Instance.RemoveEndedInvitation<SCFacilityInvitePush>(
                asked => asked.InviterUid == push.InviterUid && asked.Type == push.Type, push.InviterUid);
        else if (parkFacilityInviteeController is not { IsAlive: true, m_IsClose: false })
            GameManager.Instance.AskWhenFree(push, () => Show(push), push.IsCasual, asker: push.InviterUid);
    }

    /// <summary>
    /// Shows all waiting invitations in one list. Spontaneous invitations from residents appear in a small window instead.
    /// </summary>
    private void Show(SCFacilityInvitePush firstInvitation)
    {
        if (firstInvitation.IsCasual)
        {
            UIManager.Instance.OpenLevelWindow(UIDef.UIResidentInvitation, args: firstInvitation);
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIParkFacilityInvitee, window => parkFacilityInviteeController = window, firstInvitation);
        foreach (var other in GameManager.Instance.RemoveQuestions<SCFacilityInvitePush>(push => !push.IsCasual))
            ParkDataManager.Instance.OnSCFacilityInvitePush(other);
    }
}
