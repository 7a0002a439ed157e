using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.System.Combiner;
using Mellowfig.Scripts.System.Orientation;

namespace Mellowfig.Scripts.Core;

/// <summary>
/// The board's controller: it lays the board out, hands the player's drags on, and plays the moves that the server tells.
/// </summary>
public sealed partial class LevelManager : SingletonOnce<LevelManager>
{
    /// <summary>Two teams always play on this one.</summary>
    private const int TheLevel = 7;
    private const int FailedDelay = 1000;

    public Template FieldBoardPrefab;
    public SceneObject FieldsParent;
    public OrientationGameCameraHandle orientationGameCameraHandle;

    /// <summary>Shown when the player's team has won, and when it has lost.</summary>
    public SceneObject? _gameOverWinObj;
    public SceneObject? _gameOverLoseObj;

    /// <summary>Shown when a level alone is lost.</summary>
    public SceneObject? FailedWord;

    private GameState GameStatus;

    public LevelData? levelData { get; private set; }

    public List<FieldBoard> fieldBoards { get; private set; } = [];

    /// <summary>The board that is played on; none before a game begins.</summary>
    public FieldBoard? field => CurrentSubLevel <= fieldBoards.Count ? fieldBoards[CurrentSubLevel - 1] : null;

    /// <summary>Counted from 1.</summary>
    public int CurrentSubLevel { get; private set; } = 1;

    /// <summary>The number of the next group of pieces that go together.</summary>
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
            else if (value == GameState.WaitForPopup) OnWaitForPopup();
            else if (value == GameState.PreFailed) TimerScheduler.Instance.DelayCall(FailedDelay, () => FailedWord?.IsActive = true);
        }
    }

    internal bool levelLoaded { get; private set; }

    internal AdditionalSettings AdditionalSettings { get; private set; } = new();

    internal InputHandler? inputHandler { get; private set; }

    internal CombineManager CombineManager => combineManager ??= new CombineManager();

    /// <summary>How many pieces of all colours the last seconds have made.</summary>
    internal int finishBonusCounter { get; set; }

    /// <summary>Something of the growing blocks was destroyed in this move.</summary>
    internal bool thrivingBlockDestroyed { get; set; }

    internal double ThrivingRestsUntil { get; set; }

    private CombineManager? combineManager;

    /// <summary>Shows how the game has ended, or hides it.</summary>
    public void SetSettleState(bool isWin, bool hideAll)
    {
        _gameOverWinObj?.IsActive = !hideAll && isWin;
        _gameOverLoseObj?.IsActive = !hideAll && !isWin;
    }

    /// <summary>How many groups on the board would go.</summary>
    public int GetCombineCount() => field is null ? 0 : CombineManager.GetCombines(field).Count;

    public void DestoryAllFieldBoards()
    {
        foreach (var board in fieldBoards)
        {
            if (!board.IsAlive()) continue;
            // The pieces will be used again.
            board.Close();
            board.Object.Destroy();
        }
        fieldBoards.Clear();
        // What was being played ends with its board: its pieces lie on the next one, and have nothing to do with it.
        DestroyingPipeline.Instance?.Forget();
        findMatchesStarted = DragBlocked = false;
    }

    public void SetCameraPosition() =>
        orientationGameCameraHandle.mainCamera.HalfHeight = orientationGameCameraHandle.GetCameraParameters();

    internal void CheckPossibleCombines()
    {
        if (AI.Instance is { } ai) ai.StartSearch();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        SetSettleState(isWin: false, hideAll: true);
        // The seeds of the first messages need the level's colours.
        levelData = LoadingManager.LoadForPlay(TheLevel);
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
        var level = levelData = LoadingManager.LoadForPlay(TheLevel);
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerEnterGame);
        foreach (var plan in level.fields)
        {
            var board = FieldBoardPrefab.Make(FieldsParent).Get<FieldBoard>()!;
            board.fieldData = plan;
            fieldBoards.Add(board);
        }
        foreach (var board in fieldBoards) board.CreateField();
        level.TargetCounters.RemoveAll(counter => counter.targetLevel.setCount == TargetScripts.SetCount.FromLevel && counter.count == 0);
        LookAtBoard();
        levelLoaded = true;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerLevelLoaded);
    }

    /// <summary>The board has come to rest for the first time.</summary>
    private void OnWaitForPopup()
    {
        idleRoutine?.Stop();
        idleRoutine = StartRoutine(IdleItemsDirection());
        LookAtBoard();
        forceRefresh = false;
        // Who begins may need a hint as well.
        CheckPossibleCombines();
    }

    private void LookAtBoard()
    {
        if (field is null) return;
        var place = field.GetCenter() + orientationGameCameraHandle.GetCenterOffset();
        orientationGameCameraHandle.mainCamera.Transform.Position = new Vector3(
            place, orientationGameCameraHandle.mainCamera.Transform.Position.Z);
        SetCameraPosition();
    }
}
