using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>
/// A fish of the arena. One client moves it, by its player's hand or by its own mind; all others follow what the server
/// tells of it.
/// </summary>
public abstract partial class FishBase : Component
{
    /// <summary>Where the nose of a model points.</summary>
    public static readonly Vector3 realForward = new(-1, 0, 0);

    private UIFishTip? fishTip;
    private UIFishIndicator? fishIndicator;

    [NotASetting]
    public FishData fishData { get; private set; } = new();

    /// <summary>It lives: it moves, and it can be met.</summary>
    [NotASetting]
    public bool IsExist { get; private set; }

    /// <summary>How large a fish of this kind is, at scale 1.</summary>
    public virtual float basicSize => 5;

    /// <summary>The way the nose points in the arena.</summary>
    public Vector3 Facing => Vector3.Transform(realForward, Transform.Rotation);

    [NotASetting]
    private protected SubGameFishIO subGame { get; private set; } = null!;

    /// <summary>This client moves the fish.</summary>
    public abstract bool ControlBySelf();

    /// <summary>Takes the server's first record of the fish.</summary>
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
        TakePose(data);
        UpdateData(data);
        fishTip = subGame.MainUI?.AddFishTip(this);
        fishIndicator = subGame.MainUI?.AddFishIndicator(this);
        EventDispatcher.Instance.AddListener<DefProto.SCFishIOEnergyPush>(EventType.FishIOEnergyChange, OnEnergyChange);
        EventDispatcher.Instance.AddListener<long, int>(EventType.FishIORankChange, UpdateRankCrown);
    }

    /// <summary>Ends the fish, at once or by letting it fade.</summary>
    public virtual void Clear(bool withDeathAnim)
    {
        StopListening();
        IsExist = false;
        if (withDeathAnim) BeginFading();
        else Object.Destroy();
    }

    /// <summary>Takes a later record of the fish.</summary>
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
            TakePose(data);
            fishData.Energy = data.Energy;
        }
        UpdateBuff(data);
    }

    /// <summary>The server has let this fish's weapon do harm.</summary>
    public virtual void OnKillFish() { }

    /// <summary>The server has given the fish what it has touched.</summary>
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
        BeatTail();
    }

    protected override void OnDestroy()
    {
        if (IsExist) StopListening();
    }

    private void TakePose(Fish data)
    {
        var isNew = data.SyncTimestamp != fishData.SyncTimeStamp;
        fishData.Position = new Vector3(data.Position?.X ?? 0, data.Position?.Y ?? 0, 0);
        fishData.Direction = new Vector3(data.Direction?.X ?? 0, data.Direction?.Y ?? 0, 0);
        fishData.Rotation = Turned(data.Rotation);
        fishData.CurrentSpeed = data.Speed;
        fishData.SyncTimeStamp = data.SyncTimestamp;
        if (isNew) Hear();
    }

    private void StopListening()
    {
        if (fishTip is not null) subGame.MainUI?.RemoveFishTip(fishTip);
        if (fishIndicator is not null) subGame.MainUI?.RemoveFishIndicator(fishIndicator);
        (fishTip, fishIndicator) = (null, null);
        EventDispatcher.Instance.RemoveListener<DefProto.SCFishIOEnergyPush>(EventType.FishIOEnergyChange, OnEnergyChange);
        EventDispatcher.Instance.RemoveListener<long, int>(EventType.FishIORankChange, UpdateRankCrown);
    }

    /// <summary>Nothing of an earlier match swims in the next one.</summary>
    private void OnGameStart() => Object.Destroy();
}
