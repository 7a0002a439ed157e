using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>A fish in the arena that is controlled by the AI. The AI runs on only one of the players' clients.</summary>
public abstract partial class FishAI : FishBase
{
    private const int DefaultAIType = 1;

    private readonly Dictionary<FishAIStateType, FishAIState> states = [];
    private TableFishIO_AI aiConfig = null!;

    /// <summary>What the fish is doing now, or null if its AI runs on another client.</summary>
    private FishAIState? currentState;

    public override bool ControlBySelf() => subGame.IsHost;

    public override void Init(Fish data)
    {
        base.Init(data);
        aiConfig = TableManager.Instance.GetFishIO_AIByID(data.AiId) ?? TableManager.Instance.GetFishIO_AIByID(DefaultAIType)!;
        if (ControlBySelf()) InitAI();
        EventDispatcher.Instance.AddListener<bool>(EventType.FishIOHostChange, OnHostChange);
    }

    public override void Clear(bool withDeathAnim)
    {
        EventDispatcher.Instance.RemoveListener<bool>(EventType.FishIOHostChange, OnHostChange);
        base.Clear(withDeathAnim);
    }

    /// <summary>Switches to another state, or to idle if the fish doesn't have that state.</summary>
    public void TransitionTo(FishAIStateType stateType, object? enterArg = null)
    {
        currentState?.OnExit();
        currentState = states.GetValueOrDefault(stateType) ?? states.GetValueOrDefault(FishAIStateType.Idle);
        currentState?.OnEnter(enterArg);
    }

    /// <summary>Sets the direction in which the fish swims. Zero makes it stop.</summary>
    public void SetInputVector(Vector2 swimDirection)
    {
        moveDirection = Maths.Normalize(swimDirection);
        fishData.Direction = new Vector3(moveDirection, 0);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsExist && subGame.IsGaming) currentState?.Execute();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (!EventDispatcher.CheckNull()) EventDispatcher.Instance.RemoveListener<bool>(EventType.FishIOHostChange, OnHostChange);
    }

    private void InitAI()
    {
        if (states.Count > 0) return;
        states.Add(FishAIStateType.Idle, new FishAIIdleState(this));
        states.Add(FishAIStateType.Random, new FishAIRandomState(this));
        states.Add(FishAIStateType.Escape, new FishAIEscapeState(this));
        states.Add(FishAIStateType.Attack, new FishAIAttackState(this));
        states.Add(FishAIStateType.Target, new FishAITargetState(this));
        states.Add(FishAIStateType.DefendAttack, new FishAIDefendAttackState(this));
        TransitionTo(FishAIStateType.Idle);
    }

    private void OnHostChange(bool isHost)
    {
        if (!isHost)
        {
            // Another client controls the fish from now on.
            currentState = null;
            return;
        }
        InitAI();
        TransitionTo(FishAIStateType.Idle);
    }
}
