using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>A fish in the fish arena, a mini-game. Each fish is controlled by one of the players' clients.</summary>
public abstract partial class FishBase : Component
{
    /// <summary>Direction in which the nose of a fish model points.</summary>
    public static readonly Vector3 realForward = new(-1, 0, 0);

    private UIFishTip? fishTip;
    private UIFishIndicator? fishIndicator;

    [NotASetting]
    public FishData fishData { get; private set; } = new();

    /// <summary>Whether the fish is alive. A dead fish stays visible for a second while it fades out.</summary>
    [NotASetting]
    public bool IsExist { get; private set; }

    /// <summary>Size of the fish in world units at a scale of 1.</summary>
    public virtual float basicSize => 5;

    /// <summary>Direction in which the fish's nose points in the world.</summary>
    public Vector3 Facing => Vector3.Transform(realForward, Transform.Rotation);

    [NotASetting]
    private protected SubGameFishIO subGame { get; private set; } = null!;

    /// <summary>Returns whether this client controls the fish.</summary>
    public abstract bool ControlBySelf();

    /// <summary>Sets up a new fish from the server's data.</summary>
    public virtual void Init(Fish data)
    {
        IsExist = true;
        subGame = SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!;
        fishData = new FishData
        {
            Id = data.Id,
            PlayerId = data.PlayerId,
            PlayerType = data.PlayerType,
            IsAi = data.IsAi,
            PlayerName = subGame.GetPlayerDataByUid(data.PlayerId)?.Nickname ?? "",
            Energy = data.Energy,
        };
        ApplyMovementData(data);
        UpdateData(data);
        fishTip = subGame.MainUI?.AddFishTip(this);
        fishIndicator = subGame.MainUI?.AddFishIndicator(this);
        EventDispatcher.Instance.AddListener<DefProto.SCFishIOEnergyPush>(EventType.FishIOEnergyChange, OnEnergyChange);
        EventDispatcher.Instance.AddListener<long, int>(EventType.FishIORankChange, UpdateRankCrown);
    }

    /// <summary>Removes the fish from the match.</summary>
    /// <param name="withDeathAnim">Whether the fish fades out instead of disappearing at once.</param>
    public virtual void Clear(bool withDeathAnim)
    {
        RemoveLabelsAndListeners();
        IsExist = false;
        if (withDeathAnim) BeginFadeOut();
        else Object.Destroy();
    }

    /// <summary>Updates the fish from the server's data.</summary>
    public virtual void UpdateData(Fish data)
    {
        if (data.FishType != fishData.FishType) UpdateFishModel(data);
        if (data.FishScale != fishData.FishScale && fishModel.IsAlive())
        {
            fishData.FishScale = data.FishScale;
            fishModel.Transform.LocalScale = new Vector3(data.FishScale);
        }
        if (data.WeaponType != fishData.WeaponType || data.WeaponLevel != fishData.WeaponLevel) UpdateWeaponModel(data);
        UpdateWeaponHeads(data);
        (fishData.MaxSpeed, fishData.TurboSpeed, fishData.TurnSpeed) = (data.MaxSpeed, data.TurboSpeed, data.TurnSpeed);
        if (!ControlBySelf())
        {
            ApplyMovementData(data);
            fishData.Energy = data.Energy;
        }
        UpdateBuff(data);
    }

    /// <summary>Called when the server has confirmed that this fish has hit another one with its weapon.</summary>
    public virtual void OnKillFish() { }

    /// <summary>Called when the server has confirmed that this fish has picked up an object.</summary>
    public virtual void OnTakeProp(int propType) { }

    protected override void OnStart() => EventDispatcher.Instance.AddListener(EventType.FishIOGameStart, OnGameStart);

    protected override void OnStep()
    {
        if (IsExist && subGame.IsGaming) Move();
    }

    protected override void OnFrame()
    {
        DeathAnimUpdate();
        if (!IsExist || !subGame.IsGaming) return;
        UpdateFlip();
        UpdateShieldEffect();
        UpdateTailAnimationSpeed();
    }

    protected override void OnDestroy()
    {
        if (IsExist) RemoveLabelsAndListeners();
    }

    private void ApplyMovementData(Fish data)
    {
        var isNew = data.SyncTimestamp != fishData.SyncTimeStamp;
        fishData.Position = new Vector3(data.Position?.X ?? 0, data.Position?.Y ?? 0, 0);
        fishData.Direction = new Vector3(data.Direction?.X ?? 0, data.Direction?.Y ?? 0, 0);
        fishData.Rotation = Turned(data.Rotation);
        fishData.CurrentSpeed = data.Speed;
        fishData.SyncTimeStamp = data.SyncTimestamp;
        if (isNew) FollowRemotePosition();
    }

    private void RemoveLabelsAndListeners()
    {
        if (fishTip is not null) subGame.MainUI?.RemoveFishTip(fishTip);
        if (fishIndicator is not null) subGame.MainUI?.RemoveFishIndicator(fishIndicator);
        (fishTip, fishIndicator) = (null, null);
        EventDispatcher.Instance.RemoveListener<DefProto.SCFishIOEnergyPush>(EventType.FishIOEnergyChange, OnEnergyChange);
        EventDispatcher.Instance.RemoveListener<long, int>(EventType.FishIORankChange, UpdateRankCrown);
    }

    /// <summary>Removes a dead fish that is still fading out when the next match starts.</summary>
    private void OnGameStart() => Object.Destroy();
}
