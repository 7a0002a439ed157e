/*
 * Steers an enemy tank in one of two ways. On the host's client, each step syncs the position and
 * then drives in a randomly chosen direction, while frames count down to the next shot. On other
 * clients, each step goes through MoveByNet of the base class, which calls MoveToTarget here. Both
 * wait until the spawn delay has ended and the battle lets tanks act.
 */
using FaceTo = DefProto.TankBattle.Types.FaceTo;

namespace Client;

/// <summary>An enemy tank, which drives around at random and shoots. One player's client moves it for everyone.</summary>
public sealed class SubGameEnemyTank : SubGameTank
{
    private const float _turnIntervalMin = 2;
    private const float _turnIntervalMax = 4;
    private const double ObstaclePause = 0.2;

    /// <summary>How many tiles an enemy may drive past its last reported position before the next report arrives.</summary>
    private const float MaxPrediction = 1.7f;

    /// <summary>Enemies choose one of these directions at random. Down is the most frequent, because the players' base is there.</summary>
    private static readonly FaceTo[] Directions =
        [FaceTo.Ftup, FaceTo.Ftleft, FaceTo.Ftleft, FaceTo.Ftright, FaceTo.Ftright, FaceTo.Ftdown, FaceTo.Ftdown, FaceTo.Ftdown];

    private static readonly Color _flickerColor = new(1, 0.5f, 0.5f);
    private static readonly Color _frozenColor = new(0.45f, 0.8f, 1);

    private float _attackTimer;
    private float _withPropAnimTimer;
    private bool _currentShowFlicker;
    private bool _showsFrost;
    private float _moveTimer;
    private double _lastObstacleTurn;

    private bool CanAct => _startRunning && _subGame is { TankCanAction: true };

    /// <summary>
    /// Read anew at each call, so this client starts or stops driving the enemy as soon as IsHost
    /// changes.
    /// </summary>
    public override bool ControlBySelf() => _subGame is { IsHost: true };

    protected override bool CanFire() => _startRunning && _subGame is { IsFreezeTimeBuff: false };

    protected override void OnInitData()
    {
        base.OnInitData();
        // Zero makes the first local step choose a random direction, whereas the first shot has to
        // wait for a random interval.
        _moveTimer = 0;
        _attackTimer = GetRandomAttackInterval();
        _controller?.Touched += OnObstacleTouched;
    }

    protected override void MoveToTarget()
    {
        // A frozen tank returns to its reported position and stays there. Otherwise, the dot
        // product tells how far the tank is ahead of the report along its facing: reported at X 5
        // and facing right, it drives on until about X 6.7 and then waits.
        if (_subGame is { IsFreezeTimeBuff: true }) DriveToward(tankData.Position);
        else if (Vector3.Dot(Transform.Position - tankData.Position, SubGameTankBattle.FaceToForward(CurrentFaceTo)) < MaxPrediction)
            Drive(tankData.Speed);
    }

    protected override void OnFrame()
    {
        if (!CanAct) return;
        if (ControlBySelf() && (_attackTimer -= World.Time.Delta) <= 0)
        {
            // CanFire rejects the shot during a freeze, but the timer restarts all the same, so no
            // shot is saved up.
            Fire();
            _attackTimer = GetRandomAttackInterval();
        }
        if (!ShowFrostIfFrozen() && tankData.WithProp) Flicker();
    }

    protected override void OnStep()
    {
        if (!CanAct) return;
        if (!ControlBySelf())
        {
            MoveByNet();
            return;
        }
        SyncPosition();
        MoveByLocal();
    }

    private float GetRandomAttackInterval() =>
        tankData.AttackIntervalMin + World.Random.NextSingle() * (tankData.AttackIntervalMax - tankData.AttackIntervalMin);

    /// <summary>Colours the enemy blue while it is frozen. Returns whether it is frozen.</summary>
    private bool ShowFrostIfFrozen()
    {
        var isFrozen = _subGame is { IsFreezeTimeBuff: true };
        if (isFrozen) UpdateTankHpShow(_frozenColor);
        else if (_showsFrost) UpdateTankHpShow(tankData.Hp);
        // Remembers the state for the next frame, so that the HP colour is restored once, right
        // after the freeze.
        return _showsFrost = isFrozen;
    }

    private void Flicker()
    {
        if ((_withPropAnimTimer -= World.Time.Delta) > 0) return;
        if (_currentShowFlicker) UpdateTankHpShow(tankData.Hp);
        else UpdateTankHpShow(_flickerColor);
        // The flag still holds the old state here: the HP colour stays for 0.1 seconds and the
        // flicker colour for 0.2.
        _withPropAnimTimer = _currentShowFlicker ? 0.1f : 0.2f;
        _currentShowFlicker = !_currentShowFlicker;
    }

    private void MoveByLocal()
    {
        if (_subGame is not { IsFreezeTimeBuff: false } game) return;
        var face = CurrentFaceTo;
        if ((_moveTimer -= World.Time.Step) <= 0)
        {
            face = Directions[World.Random.Next(Directions.Length)];
            _moveTimer = _turnIntervalMin + World.Random.NextSingle() * (_turnIntervalMax - _turnIntervalMin);
        }
        var position = Transform.Position;
        // Puts a stray tank back at the spawn point. With a MapWidth of 20, X may run from -1 to
        // 22.
        if (position.X < -1 || position.X > game.MapWidth + 2 || position.Y < -1 || position.Y > game.MapHeight + 2)
        {
            ForceSetPosition(game.EnemyBornPos);
            return;
        }
        ChangeDirection(face);
        Turn();
        Drive(tankData.Speed);
    }

    /// <summary>Makes the enemy choose a new direction when it has hit something.</summary>
    private void OnObstacleTouched(Collider other, Vector3 normal)
    {
        if (!CanAct) return;
        var offset = other.Transform.Position - Transform.Position;
        var forward = SubGameTankBattle.FaceToForward(CurrentFaceTo);
        // Ignores contacts that aren't ahead. Facing right, an offset of (0.9, 0.3) counts,
        // because its X part normalizes to (1, 0, 0), but (-0.9, 0.3) doesn't.
        if (Maths.Normalize(new Vector3(offset.X, 0, 0)) != forward && Maths.Normalize(new Vector3(0, offset.Y, 0)) != forward) return;
        var now = World.Time.RealNow;
        // Limits how often lasting contact can force a turn. The turn itself happens in
        // MoveByLocal, once the move timer is 0.
        if (now - _lastObstacleTurn <= ObstaclePause) return;
        (_moveTimer, _lastObstacleTurn) = (0, now);
    }
}
