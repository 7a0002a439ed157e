using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.System.Combiner;
using Mellowfig.Scripts.System.Orientation;

namespace Mellowfig.Scripts.Core;

/// <summary>
/// Controls the match-three board. It lays out the board, handles the player's drags, and plays the moves that the server announces.
/// </summary>
public sealed partial class LevelManager : SingletonOnce<LevelManager>
{
    /// <summary>Number of the level that is used for all games between two teams.</summary>
    private const int TeamLevel = 7;
    private const int FailedDelay = 1000;

    public Template FieldBoardPrefab;
    public SceneObject FieldsParent;
    public OrientationGameCameraHandle orientationGameCameraHandle;

    /// <summary>Shown when the player's team has won.</summary>
    public SceneObject? _gameOverWinObj;
    public SceneObject? _gameOverLoseObj;

    /// <summary>Shown when the player has no moves left and hasn't reached the level's targets.</summary>
    public SceneObject? FailedWord;

    private GameState GameStatus;

    public LevelData? levelData { get; private set; }

    public List<FieldBoard> fieldBoards { get; private set; } = [];

    /// <summary>The board that is being played on, or null before a game begins.</summary>
    public FieldBoard? field => CurrentSubLevel <= fieldBoards.Count ? fieldBoards[CurrentSubLevel - 1] : null;

    /// <summary>Number of the current part of the level. The first part is 1.</summary>
    public int CurrentSubLevel { get; private set; } = 1;

    /// <summary>ID for the next group of pieces that are removed together.</summary>
    public int CombineId { get; internal set; } = 1;

    public int Score { get; internal set; }

    public int stars { get; private set; }

    public GameState gameStatus
    {
        get => GameStatus;
        internal set
        {
            GameStatus = value;
            if (value == GameState.PrepareGame) OnPrepareGame();
            else if (value == GameState.Playing) CheckPossibleCombines();
            else if (value == GameState.WaitForPopup) OnBoardReady();
            else if (value == GameState.PreFailed) TimerScheduler.Instance.DelayCall(FailedDelay, () => FailedWord?.IsActive = true);
        }
    }

    internal bool levelLoaded { get; private set; }

    internal AdditionalSettings AdditionalSettings { get; private set; } = new();

    internal InputHandler? inputHandler { get; private set; }

    internal CombineManager CombineManager => combineManager ??= new CombineManager();

    /// <summary>Number of multicolour pieces that were created in the final animations after a win.</summary>
    internal int finishBonusCounter { get; set; }

    /// <summary>Whether a spreading block was destroyed during this move. If so, no block spreads after the move.</summary>
    internal bool thrivingBlockDestroyed { get; set; }

    internal double ThrivingPausedUntil { get; set; }

    private CombineManager? combineManager;

    /// <summary>Shows whether the player's team has won or lost, or hides the result.</summary>
    public void SetSettleState(bool isWin, bool hideAll)
    {
        _gameOverWinObj?.IsActive = !hideAll && isWin;
        _gameOverLoseObj?.IsActive = !hideAll && !isWin;
    }

    /// <summary>Returns how many groups of matching pieces are on the board.</summary>
    public int GetCombineCount() => field is null ? 0 : CombineManager.GetCombines(field).Count;

    public void DestoryAllFieldBoards()
    {
        foreach (var board in fieldBoards)
        {
            if (!board.IsAlive()) continue;
            // Return the pieces to the pool, so that the next board can reuse them.
            board.Close();
            board.Object.Destroy();
        }
        fieldBoards.Clear();
        // Cancel the current move, because the next board will reuse its pieces.
        DestroyingPipeline.Instance?.CancelMove();
        findMatchesStarted = DragBlocked = false;
    }

    public void SetCameraPosition() =>
        orientationGameCameraHandle.mainCamera.HalfHeight = orientationGameCameraHandle.GetCameraParameters();

    internal void CheckPossibleCombines()
    {
        if (AI.Instance is { } ai) ai.StartHintSearch();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        SetSettleState(isWin: false, hideAll: true);
        // Load the level now, because the first messages from the server require its number of colours.
        levelData = LoadingManager.LoadForPlay(TeamLevel);
    }

    protected override void OnStart()
    {
        inputHandler = Get<InputHandler>();
        AdditionalSettings = SubGameEliminate.Load<AdditionalSettings>("Scriptable/AdditionalSettings.asset") ?? new AdditionalSettings();
        var events = EventDispatcher.Instance;
        events.AddListener<Vector2>(EventType.SubGameEliminateInputHandlerDown, MouseDown);
        events.AddListener<Vector2>(EventType.SubGameEliminateInputHandlerUp, MouseUp);
        events.AddListener<DefProto.SCMatchThreeOperationPush>(EventType.OnSCMatchThreeOperationPush, OnSCMatchThreeOperationPush);
    }

    private void OnPrepareGame()
    {
        SetSettleState(isWin: false, hideAll: true);
        DestoryAllFieldBoards();
        (Score, stars, CurrentSubLevel, thrivingBlockDestroyed, levelLoaded) = (0, 0, 1, false, false);
        var level = levelData = LoadingManager.LoadForPlay(TeamLevel);
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerEnterGame);
        foreach (var plan in level.fields)
        {
            var board = FieldBoardPrefab.CreateObject(FieldsParent).Get<FieldBoard>()!;
            board.fieldData = plan;
            fieldBoards.Add(board);
        }
        foreach (var board in fieldBoards) board.CreateField();
        level.TargetCounters.RemoveAll(counter => counter.targetLevel.setCount == TargetScripts.SetCount.FromLevel && counter.count == 0);
        CenterCameraOnBoard();
        levelLoaded = true;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerLevelLoaded);
    }

    /// <summary>Called when the pieces of a new board have come to rest.</summary>
    private void OnBoardReady()
    {
        idleRoutine?.Stop();
        idleRoutine = StartRoutine(IdleItemsDirection());
        CenterCameraOnBoard();
        forceRefresh = false;
        // Offer hints from the first move on.
        CheckPossibleCombines();
    }

    private void CenterCameraOnBoard()
    {
        if (field is null) return;
        var position = field.GetCenter() + orientationGameCameraHandle.GetCenterOffset();
        orientationGameCameraHandle.mainCamera.Transform.Position = new Vector3(
            position, orientationGameCameraHandle.mainCamera.Transform.Position.Z);
        SetCameraPosition();
    }
}
