/*
 * Runs the local player's side of a basketball game. GameStart prepares the countdown, and OnFrame
 * moves on to playing and starts the cursor. CursorStop scores a throw and sends it to the server,
 * after which the machine's callbacks lead to CursorReset and CursorStart for the next one. When
 * time runs out or the player leaves, Exit tells the server, but a ball in the air delays this
 * until CursorStart runs. GameEnd then cleans up.
 */
namespace Client;

/// <summary>
/// The controls for throwing balls at a basketball machine. A cursor moves up and down a bar, and the player has to stop it in the right
/// zone.
/// </summary>
public sealed class UIBasketballMachine : Component
{
    private const int VelocityChange = 2;
    private const int PauseAfterShot = 1000;
    private const int DefaultDuration = 60000;
    private const int DefaultCountdown = 3000;
    /// <summary>
    /// The part of the bar's height that PlaceZoneRandomly leaves out of the zone's range.
    /// </summary>
    private const float BarEnds = 72;
    private const string HitSound = "Assets/Art_Demo/Environment/Basketball/Sound/HitSlider.mp3";
    private const string WonderfulSound = "Assets/Art_Demo/Environment/Basketball/Sound/good2.mp3";

    /// <summary>
    /// The direction of a throw that scores. GetMissDirection adds its deviation to this.
    /// </summary>
    private static readonly Vector3 Hit = new(0, 4.3f, 3.3f);

    public SceneObject basketballMachineUIObj;

    /// <summary>The bar for aiming. It contains a zone for one point, and inside that a smaller one for two points.</summary>
    public UIRect hitObj;
    public UIRect imageHitArea;
    public UIRect imageHitHighArea;
    public UIRect imageCursor;
    public Animator cursorAnimation;
    public Animator highAnimation;
    public UIRect highText;
    public Animator hitParticle;
    public SceneObject guideText;

    private Status gameStatus;
    /// <summary>
    /// The bonus text's original height. Cheer adds the zone's offset to it afresh, so the shifts
    /// don't pile up.
    /// </summary>
    private float rawHighTextY;
    private int score;
    /// <summary>
    /// Counts hits, not points, and sets how fast the cursor moves.
    /// </summary>
    private int hitCount;
    /// <summary>
    /// True while the cursor moves and a throw is possible. CursorStop clears it, so one pass gives
    /// one throw.
    /// </summary>
    private bool cursorStart;
    /// <summary>
    /// True from a throw until its end callback. Leaving the game waits while it is set.
    /// </summary>
    private bool shotting;
    private long gameStartTime;
    private long countDownTime;
    private long gameDuration;
    private BasketballMachine? basketballMachine;
    private int machineServerId;
    private Random random = new();

    private enum Status
    {
        Over = 0,
        CountDown = 1,
        Playing = 2,
    }

    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds();

    /// <summary>The height of the cursor above the lower end of the bar.</summary>
    public float CursorHeight => imageCursor.Transform.LocalPosition.Y - hitObj.Corner.Y;

    /// <summary>Returns how many points a throw scores, from 0 to 2.</summary>
    public static int CalculatePoints(float cursorHeight, float zoneBottom, float zoneHeight, float highZoneHeight)
    {
        // The high zone sits in the middle of the larger one. With a bottom of 100 and heights of
        // 60 and 20, it starts at 100 + 40 * 0.5 = 120. Heights from 120 to 140 score 2, the rest
        // of 100 to 160 scores 1, and the edges count as inside.
        var highZoneBottom = zoneBottom + (zoneHeight - highZoneHeight) * 0.5f;
        if (cursorHeight >= highZoneBottom && cursorHeight <= highZoneBottom + highZoneHeight) return 2;
        return cursorHeight >= zoneBottom && cursorHeight <= zoneBottom + zoneHeight ? 1 : 0;
    }

    public void GameStart()
    {
        basketballMachineUIObj.IsActive = true;
        GameManager.Instance.BeginTask(this, ScreenControls.Moving);
        (cursorStart, shotting, score, hitCount, gameStatus) = (false, false, 0, 0, Status.CountDown);
        ResetCursorAnimation();
        guideText.IsActive = true;
        random = new Random((int)Now);
        var data = ParkDataManager.Instance;
        basketballMachine = SceneMan.Instance.GetCurrentSceneController<SceneParkController>()
            ?.GetBasketballMachineById(data.CurrentBuildingId);
        if (basketballMachine is { } machine)
        {
            // Leaves the stopped cursor and the zone visible for a second before they are reset
            // for the next throw.
            machine.shotCallback = () => this.RunAfter(PauseAfterShot, CursorReset);
            machine.shotEndCallback = CursorStart;
            machineServerId = machine.ServerId;
        }
        gameStartTime = Now;
        var state = data.GetBasketballMachineState(data.CurrentBuildingId);
        gameDuration = state?.GameDuration ?? DefaultDuration;
        // The time left until play begins. If the deadline is 63000 ms away and the game lasts
        // 60000 ms, 3000 ms remain. A start in the past gives 0, which skips the countdown window.
        countDownTime = state is null ? DefaultCountdown : Math.Max(0, state.GameOverDeadline - gameStartTime - state.GameDuration);
        if (countDownTime > 0)
            UIManager.Instance.OpenLevelWindow(
                UIDef.UIParkMegaDropCountdown,
                args: new ParkMegaDropCountdown.Arg { EndTime = gameStartTime + countDownTime, Content = "即将开始，请做好准备" });
        PlaceZoneRandomly();
    }

    public void GameEnd()
    {
        if (score > 0) Util.ShowFlyText($"本局得分 {score}", 3);
        // Clear the score after showing it, so that another call doesn't announce it again.
        score = 0;
        gameStatus = Status.Over;
        basketballMachineUIObj.IsActive = false;
        GameManager.Instance.EndTask(this);
        // Needs basketballMachine, so it has to come before the field is cleared.
        RemoveCallbacks();
        (basketballMachine, machineServerId) = (null, 0);
    }

    public void OnClickShot() => CursorStop();

    public void OnClickLeave()
    {
        if (gameStatus == Status.Over) return;
        var question = UIManager.Instance.ShowSecondaryConfirm(
            "", "确定提前退出游戏？", [CreateChoiceButton("留下", null), CreateChoiceButton("离开", EndGameEarly)],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
        // Closes the question if the game ends while it is open.
        AutoClose.When(question, () => gameStatus == Status.Over);
    }

    protected override void OnCreate()
    {
        rawHighTextY = highText.Offset.Y;
        highText.Object.IsActive = false;
    }

    protected override void OnFrame()
    {
        // Negative during the countdown, 0 when play begins, and equal to gameDuration when time
        // is up.
        var elapsed = Now - gameStartTime - countDownTime;
        if (gameStatus == Status.CountDown && elapsed >= 0)
        {
            gameStatus = Status.Playing;
            guideText.IsActive = false;
            CursorStart();
        }
        else if (gameStatus == Status.Playing && elapsed >= gameDuration)
        {
            gameStatus = Status.Over;
            // If a ball is still in the air, CursorStart calls Exit once the throw has ended.
            if (!shotting) Exit();
        }
        // Ignores the space bar while an input field has the focus or a window is in front.
        if (gameStatus == Status.Playing && World.Input.WasPressed(Key.Space) && World.Input.Focus is null && UIRoot.Front is null)
            CursorStop();
    }

    private static UIMsgSecondaryBtnItem.SecondaryItemData CreateChoiceButton(string text, Action? action) =>
        new() { BtnTxtInfo = text, OnBtnClickAction = action };

    private void EndGameEarly()
    {
        if (gameStatus == Status.Over) return;
        gameStatus = Status.Over;
        // Wait for a ball that is still in the air, because it can score.
        if (!shotting) Exit();
    }

    private void Exit()
    {
        cursorAnimation.Speed = 0;
        cursorStart = false;
        if (basketballMachine is null) return;
        // Without its callbacks, the machine can't run CursorStart again and send a second exit.
        RemoveCallbacks();
        GameService.Instance.OnSendCSFacilityExit(FacilityType.TbasketballMachine, machineServerId);
    }

    private void RemoveCallbacks()
    {
        if (basketballMachine.IsAlive()) (basketballMachine.shotCallback, basketballMachine.shotEndCallback) = (null, null);
    }

    private void ResetCursorAnimation()
    {
        cursorAnimation.Play("Basketball");
        cursorAnimation.Speed = 0;
    }

    /// <summary>
    /// Picks the zone's lower edge. With a bar of 400 and a zone of 60, it lies between 0 and 400 -
    /// 72 - 60 = 268.
    /// </summary>
    private void PlaceZoneRandomly() =>
        imageHitArea.Offset = imageHitArea.Offset with { Y = random.NextSingle() * (hitObj.Size.Y - BarEnds - imageHitArea.Size.Y) };

    private void CursorStart()
    {
        shotting = false;
        if (gameStatus == Status.Over) Exit();
        if (gameStatus != Status.Playing) return;
        // Each hit adds SpeedUp to the normal speed of 1. Three hits at 0.1 give 1.3.
        cursorAnimation.Speed = 1 + hitCount * (basketballMachine?.SpeedUp ?? BasketballMachine.DefaultSpeedUp);
        cursorStart = true;
    }

    private void CursorReset()
    {
        // The delayed call can arrive after the game has ended.
        if (gameStatus == Status.Over) return;
        PlaceZoneRandomly();
        ResetCursorAnimation();
        highAnimation.Play("idle");
        highText.Object.IsActive = false;
    }

    private void CursorStop()
    {
        if (!cursorStart || gameStatus != Status.Playing) return;
        (shotting, cursorStart) = (true, false);
        cursorAnimation.Speed = 0;
        var points = CalculatePoints(CursorHeight, imageHitArea.Offset.Y, imageHitArea.Size.Y, imageHitHighArea.Size.Y);
        // Add the points before sending, because the server receives the total score including
        // this throw.
        if (points > 0) Cheer(points);
        var direction = points > 0 ? Hit : GetMissDirection();
        GameService.Instance.OnSendCSFacilityBasketballAction(machineServerId, direction, VelocityChange, score);
    }

    private void Cheer(int points)
    {
        score += points;
        hitCount++;
        hitParticle.Object.IsActive = true;
        hitParticle.Play("Hit");
        SoundManager.Instance.PlayEffectMusic(HitSound, volume: 0.5f);
        if (points < 2) return;
        highAnimation.Play("high");
        highText.Offset = highText.Offset with { Y = rawHighTextY + imageHitArea.Offset.Y };
        highText.Object.IsActive = true;
        SoundManager.Instance.PlayEffectMusic(WonderfulSound, volume: 0.7f);
    }

    private Vector3 GetMissDirection()
    {
        var side = GetRandomMissDistance();
        var height = GetRandomMissDistance();
        // Sideways and upwards, the throw is off by 0.5 to 1.5 in either direction, so a miss
        // can't have the same direction as a hit. For example, offsets of -0.7 and 1.2 turn (0,
        // 4.3) into (-0.7, 5.5). Up to 1.5 is also added along the third axis.
        return Hit + new Vector3(side, height, random.NextSingle() * 1.5f);
    }

    private float GetRandomMissDistance() => (random.Next(2) == 0 ? -1 : 1) * (0.5f + random.NextSingle());
}
