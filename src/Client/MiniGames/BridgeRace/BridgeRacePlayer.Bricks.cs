using SimpleTweenFramework;

namespace Client;

/// <summary>Lets a racer pick up bricks, carry them on their back and lay them on a bridge.</summary>
public abstract partial class BridgeRacePlayer
{
    private const float BrickHeight = 0.2f;
    private const float BrickReach = 3;
    private const int MaxVisibleDrops = 5;

    /// <summary>Number of bricks at the bottom of a pile that never fade, because they are too low to hide anything.</summary>
    private const int AlwaysVisibleBricks = 4;
    private const float OwnPileOpacity = 0.3f;

    /// <summary>Difference in opacity between neighbouring bricks in a faded pile.</summary>
    private const float OpacityStep = 0.25f;
    private const float FadeTime = 0.25f;

    /// <summary>Seconds between the bricks that a racer lays. The server rejects bricks that are laid faster.</summary>
    private const double BuildInterval = 0.06;
    private const double ResidentRetryTime = 0.5;

    private readonly List<BridgeRaceBrick> brickList = [];
    private int newBrickCount;
    private int brickCollectingCount;
    private BridgeRaceBridge? curBridge;
    private bool bridgeNoticed;
    private double nextBuildTime;
    private float pileOpacity = 1;

    public int GetBrickCount() => brickList.Count;

    public BridgeRaceBridge? GetCurBridge() => curBridge;

    public void SetBrickCount(int count)
    {
        count = Math.Max(count, 0);
        while (brickList.Count > count) RemoveBrick();
        while (brickList.Count < count && AddBrick()) { }
    }

    /// <summary>Adds a brick to the pile on the racer's back. Returns false if the brick's model can't be loaded.</summary>
    public bool AddBrick()
    {
        if (BridgeRaceBrick.CreateBrick(teamID) is not { } brick) return false;
        AddBrick(brick);
        return true;
    }

    public void AddBrick(BridgeRaceBrick brick)
    {
        brick.AttachTo(avatarBackContainer, BridgeRaceBrick.BrickState.BACK, new Vector3(0, BrickHeight * brickList.Count, 0));
        brickList.Add(brick);
        Show(brickList.Count - 1);
    }

    /// <summary>
    /// Fades out the racer's pile of bricks while it blocks the player's view. The player's own pile stays partly visible.
    /// </summary>
    public void FadePile(bool blocksView)
    {
        var targetOpacity = !blocksView ? 1 : isSelf ? OwnPileOpacity : 0;
        if (pileOpacity == targetOpacity) return;
        var step = World.Time.Delta / FadeTime;
        pileOpacity = Math.Clamp(targetOpacity, pileOpacity - step, pileOpacity + step);
        for (var number = AlwaysVisibleBricks; number < brickList.Count; number++) Show(number);
    }

    private void Show(int brickIndex) =>
        brickList[brickIndex].SetOpacity(Math.Clamp(1 - (brickIndex - AlwaysVisibleBricks + 1) * OpacityStep, pileOpacity, 1));

    public void RemoveBrick() => Util.DestroySceneObject(RemoveTopBrick());

    /// <summary>Shows a brick flying to the racer who has picked it up.</summary>
    public virtual void CollectBrick(BridgeRaceBrick brick)
    {
        brickCollectingCount++;
        subGame?.RemoveGroundBrick(brick);
        brick.CollectToPlayer(this);
    }

    public void CollectBrickEnd()
    {
        brickCollectingCount--;
        // Racers on the podium don't carry bricks.
        if (freeze) return;
        if (brickCollectingCount == 0) SetBrickCount(newBrickCount);
        else AddBrick();
    }

    public void GetOnBridge(BridgeRaceBridge bridge)
    {
        curBridge = bridge;
        bridgeNoticed = false;
        CheckBridgeNotice();
    }

    public void LeaveBridge() => curBridge = null;

    /// <summary>Tells the player once why they can't lay bricks on this bridge.</summary>
    public void CheckBridgeNotice()
    {
        if (!isSelf || subGame is not { } game || curBridge is not { } bridge || bridge.levelID != game.GetPlayerLevelID(this)) return;
        if (bridge.teamID >= 1 && bridge.teamID != teamID) Notice("该楼梯已被其他队伍占领");
        else if (game.GetPlayerLevelTeamBridge(this) is { } own && own.bridgeId != bridge.bridgeId) Notice("您的队伍已经占领其他楼梯");

        void Notice(string text)
        {
            game.ShowExplanation(text);
            bridgeNoticed = true;
        }
    }

    private BridgeRaceBrick RemoveTopBrick()
    {
        var top = brickList[^1];
        brickList.RemoveAt(brickList.Count - 1);
        top.SetOpacity(1);
        return top;
    }

    /// <summary>Asks the server for all free bricks within the racer's reach.</summary>
    private void BrickCheck()
    {
        if (subGame is not { GameActing: true } game) return;
        for (var i = game.GroundBrickList.Count - 1; i >= 0; i--)
        {
            var brick = game.GroundBrickList[i];
            if (!brick.CanCollect() || Vector3.DistanceSquared(brick.Transform.Position, Transform.Position) >= BrickReach * BrickReach)
                continue;
            brick.TryCollect();
            GameService.Instance.BridgeRacePickUp(brick.brickId, playerData.uid);
        }
    }

    /// <summary>Lays bricks at a fixed pace, without waiting for the server's answers.</summary>
    private void BridgeCheck()
    {
        if (subGame is not { GameActing: true } || brickList.Count == 0 || curBridge is not { } bridge) return;
        if (isSelf && !bridgeNoticed) CheckBridgeNotice();
        if (World.Time.RealNow < nextBuildTime || !bridge.CanPutBrick(this)) return;
        nextBuildTime = World.Time.RealNow + BuildInterval;
        GameService.Instance.BridgeRaceBuild(bridge.bridgeId, playerData.uid, _ =>
        {
            if (isSelf) SubGameBridgeRace.PlaySound("Pick");
        }, (_, _) => nextBuildTime = Math.Max(nextBuildTime, isSelf ? 0 : World.Time.RealNow + ResidentRetryTime));
    }

    /// <summary>Makes a brick fall off the racer's back and sink into the ground.</summary>
    private void ShowBrickDrop()
    {
        if (brickList.Count == 0 && !AddBrick()) return;
        var brick = RemoveTopBrick();
        brick.Object.SetParent(null, keepPlace: true);
        var target = Transform.Position + new Vector3(World.Random.NextSingle() * 2 - 1, 0, World.Random.NextSingle() * 2 - 1);
        var time = 0.5f * MathF.Sqrt(2 * Vector3.Distance(brick.Transform.Position, target) / 9.8f);
        var (random, tweens, timers) = (World.Random, SimpleTween.Instance, TimerScheduler.Instance);
        tweens.Move(brick.Transform, target, time, TweenType.EaseInQuad).SetOnComplete(() => timers.DelayCall(random.Next(500, 1000), () =>
        {
            if (!brick.IsAlive()) return;
            tweens.Move(
                brick.Transform, brick.Transform.Position - Vector3.UnitY, 0.5f).SetOnComplete(() => Util.DestroySceneObject(brick));
        }));
    }
}
