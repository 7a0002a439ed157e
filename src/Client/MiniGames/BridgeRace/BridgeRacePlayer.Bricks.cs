using SimpleTweenFramework;

namespace Client;

/// <summary>The bricks on a racer's back: how they come there, and where they go.</summary>
public abstract partial class BridgeRacePlayer
{
    private const float BrickHeight = 0.2f;
    private const float BrickReach = 3;
    private const int MostDrops = 5;

    /// <summary>From this brick on a pile can hide what lies behind it.</summary>
    private const int LowPile = 4;
    private const float SeenThrough = 0.3f;

    /// <summary>The pile pales by so much from brick to brick: it doesn't seem to be cut in two.</summary>
    private const float Paling = 0.25f;
    private const float FadeTime = 0.25f;

    /// <summary>The server takes bricks as fast as this, in seconds of real time; a bot that is refused has to wait for its mate.</summary>
    private const double BuildPause = 0.06;
    private const double BotPause = 0.5;

    private readonly List<BridgeRaceBrick> brickList = [];
    private int newBrickCount;
    private int brickCollectingCount;
    private BridgeRaceBridge? curBridge;
    private bool bridgeNoticed;
    private double nextBuild;
    private float pileShown = 1;

    public int GetBrickCount() => brickList.Count;

    public BridgeRaceBridge? GetCurBridge() => curBridge;

    public void SetBrickCount(int count)
    {
        count = Math.Max(count, 0);
        while (brickList.Count > count) RemoveBrick();
        while (brickList.Count < count && AddBrick()) { }
    }

    /// <returns>False when there is no such brick.</returns>
    public bool AddBrick()
    {
        if (BridgeRaceBrick.CreateBrick(teamID) is not { } brick) return false;
        AddBrick(brick);
        return true;
    }

    public void AddBrick(BridgeRaceBrick brick)
    {
        brick.PutOn(avatarBackContainer, BridgeRaceBrick.BrickState.BACK, new Vector3(0, BrickHeight * brickList.Count, 0));
        brickList.Add(brick);
        Show(brickList.Count - 1);
    }

    /// <summary>
    /// A pile that stands before what the player wants to see makes way: their own lets it shine through, of others' only the
    /// lowest bricks stay.
    /// </summary>
    public void LetSeeThrough(bool isOn)
    {
        var goal = !isOn ? 1 : isSelf ? SeenThrough : 0;
        if (pileShown == goal) return;
        var step = World.Time.Delta / FadeTime;
        pileShown = Math.Clamp(goal, pileShown - step, pileShown + step);
        for (var number = LowPile; number < brickList.Count; number++) Show(number);
    }

    private void Show(int number) =>
        brickList[number].SetOpacity(Math.Clamp(1 - (number - LowPile + 1) * Paling, pileShown, 1));

    public void RemoveBrick() => Util.DestroySceneObject(TakeTop());

    /// <summary>The racer has got a brick: it flies here first.</summary>
    public virtual void CollectBrick(BridgeRaceBrick brick)
    {
        brickCollectingCount++;
        subGame?.RemoveGroundBrick(brick);
        brick.CollectToPlayer(this);
    }

    public void CollectBrickEnd()
    {
        brickCollectingCount--;
        // Nobody carries bricks on the podium.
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

    /// <summary>Tells the player once why no brick can be laid here.</summary>
    public void CheckBridgeNotice()
    {
        if (!isSelf || subGame is not { } game || curBridge is not { } bridge || bridge.levelID != game.GetPlayerLevelID(this)) return;
        if (bridge.teamID >= 1 && bridge.teamID != teamID) Notice("该楼梯已被其他队伍占领");
        else if (game.GetPlayerLevelTeamBridge(this) is { } own && own.bridgeId != bridge.bridgeId) Notice("您的队伍已经占领其他楼梯");

        void Notice(string text)
        {
            game.Explain(text);
            bridgeNoticed = true;
        }
    }

    private BridgeRaceBrick TakeTop()
    {
        var top = brickList[^1];
        brickList.RemoveAt(brickList.Count - 1);
        top.SetOpacity(1);
        return top;
    }

    /// <summary>Asks for all free bricks within reach.</summary>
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

    /// <summary>Lays bricks as fast as the server takes them, however long its answers take.</summary>
    private void BridgeCheck()
    {
        if (subGame is not { GameActing: true } || brickList.Count == 0 || curBridge is not { } bridge) return;
        if (isSelf && !bridgeNoticed) CheckBridgeNotice();
        if (World.Time.RealNow < nextBuild || !bridge.CanPutBrick(this)) return;
        nextBuild = World.Time.RealNow + BuildPause;
        GameService.Instance.BridgeRaceBuild(bridge.bridgeId, playerData.uid, _ =>
        {
            if (isSelf) SubGameBridgeRace.PlaySound("Pick");
        }, (_, _) => nextBuild = Math.Max(nextBuild, isSelf ? 0 : World.Time.RealNow + BotPause));
    }

    /// <summary>A brick falls off the back, lies for a moment and sinks into the ground.</summary>
    private void ShowBrickDrop()
    {
        if (brickList.Count == 0 && !AddBrick()) return;
        var brick = TakeTop();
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
