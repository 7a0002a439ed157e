/*
 * Shows a ring of action buttons next to a clicked player and hides it once it no longer makes
 * sense. ShowPanel stores the target and the local player's position, picks the buttons for the
 * scene, arranges them in an arc and then moves the whole panel beside the target. While it is
 * visible, OnFrame hides it if the target disappears, Escape is pressed, the players are too far
 * apart or the local player has moved on. The click handlers check the target again, because it
 * may have changed since the panel appeared.
 */
namespace Client;

/// <summary>
/// Buttons around a clicked player, for example to follow them. The Escape key closes only the buttons, because it is handled here first.
/// </summary>
[RunsAt(-1)]
public sealed class UIPlayerInteractivePanel : UITopWindow
{
    /// <summary>
    /// The greatest distance between the two players at which the panel stays open. Members of the
    /// voice room are exempt, see DistanceTooFar.
    /// </summary>
    private const float MaxDistance = 15;
    /// <summary>
    /// How far the local player may move from where they stood when the panel opened.
    /// </summary>
    private const float Steps = 3;
    /// <summary>
    /// Seconds between two distance checks. The target's existence and the Escape key are checked
    /// in each frame instead.
    /// </summary>
    private const double CheckTime = 0.5;

    public SceneObject PanelGo;
    public Image HeadPic;
    public Text NickName;
    public SceneObject buttonGift;
    public SceneObject buttonFollow;
    public SceneObject buttonProps;
    public SceneObject buttonDuel;
    public SceneObject buttonApple;
    public SceneObject buttonBug;
    public float MiddleAngle = 90;
    public float StepAngle = 40;
    public float Radius = 200;

    private Player? targetPlayer;
    private Vector3 place;
    private double lastCheckTime;

    /// <summary>
    /// The order matters, because RefreshBtnPanel places the buttons along the arc in this order. A
    /// button that is added here must also be in the list that RefreshBtnPanel hides, or it stays
    /// visible in other scenes.
    /// </summary>
    private SceneObject[] Buttons => SceneMan.Instance.GetCurrentSceneType() switch
    {
        SceneType.ParkScene => [buttonGift, buttonFollow, buttonProps, buttonDuel],
        SceneType.MainScene => [buttonProps, buttonGift, buttonApple, buttonFollow, buttonBug],
        _ => [buttonGift, buttonFollow, buttonProps],
    };

    public void ShowPanel(Player player)
    {
        // Must be set before DistanceTooFar is called, which measures the distance to this field.
        targetPlayer = player;
        place = GameManager.Instance.selfPlayer?.Transform.Position ?? default;
        PanelGo.IsActive = !DistanceTooFar();
        NickName.Value = player.playerData.nick_name;
        Util.ShowHeadPic(HeadPic, player.playerData.avatar);
        // Must run before PlaceButtonsAround, which mirrors the offsets that are set here.
        RefreshBtnPanel();
        PlaceButtonsAround(player);
    }

    public void HidePanel() => PanelGo.IsActive = false;

    /// <summary>Opens the card of the clicked player.</summary>
    public void OnClickHead()
    {
        if (targetPlayer is not { IsAlive: true } player) return;
        HidePanel();
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: player.playerData.uid);
    }

    public void OnClickGift()
    {
        // If the player isn't available, the panel stays open, so that another button can be
        // chosen.
        if (FindAvailablePlayer() is not { } player) return;
        HidePanel();
        UIManager.Instance.OpenPopWindow(UIDef.UISendFKGift, args: player.playerData);
    }

    public void OnClickFollow()
    {
        if (targetPlayer is not { IsAlive: true } player) return;
        HidePanel();
        GameManager.Instance.FollowPlayer(player.playerData.uid);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_FOLLOW, ("target_uid", FormatUid(player)));
    }

    public void OnClickProps()
    {
        if (FindAvailablePlayer() is not { } player) return;
        HidePanel();
        ChoosePropsController.Open(player.playerData.uid);
    }

    public void OnClickDuel()
    {
        if (FindAvailablePlayer() is not { } player) return;
        // Checked only for duels: a player who is busy in a facility can still get gifts or props.
        if (player.IsInFacility())
        {
            Util.ShowFlyText("目标玩家正在游玩其他设施");
            return;
        }
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "duel"), ("param1", FormatUid(player)));
        HidePanel();
        DuelDataManager.Instance.InvitePlayerDuel(player.playerData.uid);
    }

    public void OnClickApple()
    {
        var data = DataManager.Instance;
        // Unlike gifts and props, apples need only a target that still exists. The panel stays
        // open afterwards, so several can be sent in a row.
        if (targetPlayer is not { IsAlive: true } player) return;
        if (data.activityState == ActivityState.Gaming) Util.ShowFlyText("活动比赛中，暂时无法如此操作。请收集苹果到收集筐吧～");
        else if (data.activityState == ActivityState.Start) Util.ShowFlyText("活动即将开始，请稍等");
        else if (data.appleNum <= 0) Util.ShowFlyText("苹果数量不足");
        else GameService.Instance.SendPlayerGift(player.playerData.uid, 1, 1);
    }

    public void OnClickWorm()
    {
        var data = DataManager.Instance;
        if (targetPlayer is not { IsAlive: true } player) return;
        // The activity comes before the counts, so during a match the player reads about the match
        // even if they have no bugs.
        if (data.activityState == ActivityState.Gaming) Util.ShowFlyText("活动比赛中，暂时无法操作。请到收集筐使用吧～");
        else if (data.activityState == ActivityState.Start) Util.ShowFlyText("活动即将开始，请稍等");
        else if (data.bugNum < 1) Util.ShowFlyText("虫子数量不足");
        else if (player.playerData.appleNum <= 0) Util.ShowFlyText("对方没有苹果，饶过他吧～");
        else GameService.Instance.SendPlayerGift(player.playerData.uid, 2, 1);
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (!PanelGo.IsActive) return;
        // Comes first, because the checks below need a living target.
        if (!targetPlayer.IsAlive())
        {
            HidePanel();
        }
        else if (UIRoot.Front is null && World.Input.Focus is null && World.Input.WasPressed(Key.Escape))
        {
            // Keeps the same key press from also triggering whatever else reacts to Escape later
            // in this frame.
            World.Input.MarkHandled(Key.Escape);
            HidePanel();
        }
        else if (World.Time.RealNow - lastCheckTime > CheckTime)
        {
            lastCheckTime = World.Time.RealNow;
            if (DistanceTooFar() || IsNoLongerNeeded()) HidePanel();
        }
    }

    private static string FormatUid(Player player) => player.playerData.uid.ToString();

    private void OnExitScene(SceneType next) => Release();

    /// <summary>
    /// Returns the target if both sides can interact now, otherwise null. If there is no local
    /// player, the comparison is null != false, which is true, so only the target decides.
    /// </summary>
    private Player? FindAvailablePlayer() =>
        targetPlayer.IsAlive()
            && GameManager.Instance.selfPlayer?.CheckSelfCanInteractable() != false
            && targetPlayer.CheckOtherPlayerCanInteractable()
            ? targetPlayer
            : null;

    /// <summary>Places the buttons around the clicked player, so that they don't cover the local player.</summary>
    private void PlaceButtonsAround(Player player)
    {
        if (World.Visuals.MainCamera is not { } camera) return;
        // Offsets are measured from the middle of the screen, which is why half the surface is
        // subtracted below. On a surface 1920 wide, a player seen at X 1500 gives 540.
        var (surface, rect) = (World.Surface.Size, Get<UIRect>()!);
        var screenPosition = camera.ToScreen(player.SeenPosition + Vector3.UnitY);
        // If the clicked player is behind the camera, show the buttons in the middle of the screen.
        var place = screenPosition.Z > 0 ? new Vector2(screenPosition.X, screenPosition.Y) - surface / 2 : default;
        // The buttons go to the left of a player in the left half of the screen, and otherwise to
        // the right.
        var side = place.X < 0 ? -1 : 1;
        // The farthest the panel can move from the middle and still fit. With a surface 1920 wide
        // and a panel 400 wide, that is 760 to either side.
        var room = (surface - rect.Size) / 2;
        rect.Offset = Vector2.Clamp(place, -room, room);
        // Taking the absolute value first makes the result independent of the side on which a
        // button was before.
        foreach (var button in Buttons)
            if (button.Get<UIRect>() is { } spot) spot.Offset = spot.Offset with { X = side * MathF.Abs(spot.Offset.X) };
    }

    /// <summary>Arranges the buttons in an arc, with the first at the top.</summary>
    private void RefreshBtnPanel()
    {
        // Hides all of them first, because the scene may have changed since the last time and may
        // need fewer buttons.
        foreach (var button in (SceneObject[])[buttonGift, buttonFollow, buttonProps, buttonDuel, buttonApple, buttonBug])
            button.IsActive = false;
        var shown = Buttons;
        for (var i = 0; i < shown.Length; i++)
        {
            // Spreads the buttons evenly around MiddleAngle. With a MiddleAngle of 0, a StepAngle
            // of 40 and four buttons, the angles are 60, 20, -20 and -60 degrees, so the first
            // button is the highest.
            var angle = (MiddleAngle + StepAngle * (shown.Length - 1) / 2 - StepAngle * i) * Angle.ToRadians;
            shown[i].IsActive = true;
            shown[i].Get<UIRect>()!.Offset = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * Radius;
        }
    }

    /// <summary>Returns whether the local player has walked away or opened a window since the buttons appeared.</summary>
    private bool IsNoLongerNeeded() =>
        UIManager.Instance.GetTopPopWindow() is not null
            || GameManager.Instance.selfPlayer is { IsCarried: false } self
                && Vector3.Distance(self.Transform.Position, place) > Steps;

    private bool DistanceTooFar()
    {
        // A missing player on either side counts as too far, so ShowPanel leaves the panel hidden
        // and OnFrame closes it.
        if (GameManager.Instance.selfPlayer is not { } self || !targetPlayer.IsAlive()) return true;
        // Players in the voice room can be reached from any distance, so this must come before the
        // measurement.
        if (ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(targetPlayer.playerData.uid)) return false;
        return Vector3.Distance(self.Transform.Position, targetPlayer.Transform.Position) > MaxDistance;
    }
}
