namespace Client.Tests.Wandering;

/// <summary>Simulates a player who presses buttons and keys at random. Afterwards, they must be able to walk around again.</summary>
internal sealed class RandomPlayer
{
    private const float MaxVoiceDistance = 3;
    private const int RecentActionCount = 25;
    private const int MaxLeaveAttempts = 600;
    private const double MaxDelay = 0.2;

    private static readonly Key[] WalkingKeys = [Key.W, Key.A, Key.S, Key.D];
    private static readonly string[] LeaveButtons = ["离开", "返航", "投降", "退出"];
    private static readonly string[] PlayButtons = ["立即前往", "加入", "准备", "开始游戏", "开始匹配", "不等了", "好的", "留在这里"];
    private static readonly Key[] OtherKeys = [Key.Space, Key.F, Key.Enter, Key.Escape];

    private readonly TestPark park;
    private readonly string name;
    private readonly Random random;
    private readonly double delay;
    private readonly List<string> actions = [];
    private SilentMicrophone microphone = new();

    /// <param name="player">The player to control, or null to let a new one join the park.</param>
    public RandomPlayer(TestPark park, string name, Random random, ParkPlayer? player = null)
    {
        (this.park, this.name, this.random) = (park, name, random);
        delay = random.NextDouble() * MaxDelay;
        Player = player ?? JoinPark();
    }

    public ParkPlayer Player { get; private set; }

    /// <summary>What the player has done recently.</summary>
    public string RecentActions => $"{name}: {string.Join(", ", actions.TakeLast(RecentActionCount))}";

    public void RecordAction(string action) => actions.Add(action);

    /// <summary>Does one thing at random, such as pressing a button or walking.</summary>
    public void ActRandomly()
    {
        switch (random.Next(20))
        {
            case < 12:
                PressRandomButton(FindButtons());
                break;
            case < 15:
                Press(ChooseRandom(WalkingKeys), random.NextDouble() * 2);
                break;
            case < 17:
                Press(ChooseRandom(OtherKeys));
                break;
            case < 19:
                if (FindOtherPlayerOnScreen() is { } place) Press(place, "somebody");
                break;
            default:
                Press(new System.Numerics.Vector2(random.NextSingle(), random.NextSingle()) * Player.World.Surface.Size, "anywhere");
                break;
        }
        if (Player.HostApp.HasQuit) RestartClient("has left");
    }

    /// <summary>Closes the player's game without warning, as in a power failure, and lets them join the park again.</summary>
    public void RestartClient(string reason = "is gone")
    {
        RecordAction(reason);
        park.CloseClient(Player);
        Player = JoinPark();
    }

    /// <summary>Interrupts the player's connection for up to four seconds.</summary>
    public void InterruptConnection()
    {
        RecordAction("is cut off");
        Player.Connection?.Interrupt(random.NextDouble() * 4);
    }

    /// <summary>Presses the next button that brings a player closer to a game, such as the button to accept an invitation.</summary>
    /// <param name="ignoredText">The text of a button that must not be pressed.</param>
    public static void PressNextPlayButton(ParkPlayer player, string ignoredText = "")
    {
        foreach (var text in PlayButtons.Where(text => text != ignoredText))
        {
            if (!player.Do(() => ButtonSearch.Find(player.World, text) is { } button && ButtonSearch.GetPressObstacle(button) is null))
                continue;
            player.Press(text);
            return;
        }
    }

    /// <summary>Moves the player next to another one in the same scene.</summary>
    public void StandBeside(RandomPlayer other)
    {
        var place = other.Player.Self!.Transform.Position;
        Player.Do(() => Player.Self!.ForceSetPosition(Player.Self.FindStandingPlace(place)));
    }

    /// <summary>Compares the views of two players who stand side by side. Returns the first difference, or null if there is none.</summary>
    public string? FindViewDifference(RandomPlayer other)
    {
        var (self, seen) = (other.Player.Self!, Player.See(other.Player));
        if (seen is null) return $"{name} doesn't see {other.name}";
        // Allow a small difference, because clients don't show players inside walls.
        if (Vector3.Distance(seen.Transform.Position, self.Transform.Position) > 1)
            return $"{name} sees {other.name} at {seen.Transform.Position} in place of {self.Transform.Position}";
        if (seen.avatarID != self.avatarID) return $"{name} sees {other.name} as {seen.avatarID} in place of {self.avatarID}";
        if (ListSeatedPlayers(Player).Except(ListSeatedPlayers(other.Player)).FirstOrDefault() is { } seat)
            return $"{name} alone sees {seat}";
        // Compare voice channels only in the park, and only if the players are close and haven't blocked anyone.
        if (Player.Do(() => SceneMan.Instance.GetCurrentSceneType()) != SceneType.ParkScene
            || HasBlocked(Player) || HasBlocked(other.Player)
            || Vector3.Distance(Player.Self!.Transform.Position, self.Transform.Position) > MaxVoiceDistance)
            return null;
        var (ownChannel, otherChannel) = (GetVoiceChannel(Player), GetVoiceChannel(other.Player));
        return ownChannel is not null && ownChannel == otherChannel
            ? null
            : $"{name} is in the talk {ownChannel ?? "of nobody"}, {other.name} in {otherChannel ?? "that of nobody"}";

        static string? GetVoiceChannel(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

        // Ignore riders on the train, because a player who joined during the ride sees them at the station.
        static IEnumerable<string> ListSeatedPlayers(ParkPlayer player) => player.Do(() => GameManager.Instance.OtherPlayers.Values
            .Where(one => one.IsCarried && one.Object.GetAbove<Carriage>() is null)
            .Select(one => $"{one.playerData.nick_name} on {one.Object.Parent!.Path}").ToList());

        static bool HasBlocked(ParkPlayer player) =>
            player.Do(() => DataManager.Instance.banList.Count + DataManager.Instance.byBanList.Count > 0);
    }

    /// <summary>
    /// Makes the player return to a place where they can walk around. Returns where they are stuck, or null if they can walk.
    /// </summary>
    public string? LeaveActivityOrGetProblem()
    {
        for (var i = 0; i < MaxLeaveAttempts; i++)
        {
            if (IsIdle() && CanWalk() && !Player.HostApp.HasQuit) return null;
            switch (random.Next(4))
            {
                case < 2:
                    Press(Key.Escape);
                    break;
                case 2:
                    PressRandomButton(FindButtons(Player.Do(() => UIRoot.Front)));
                    break;
                default:
                    // Players can leave many seats simply by walking away.
                    Press(ChooseRandom(WalkingKeys), 0.5);
                    break;
            }
            // Wait longer each time, because reading files can take long on a busy machine.
            Thread.Sleep(i / 10);
            park.Run(0.5);
            if (Player.HostApp.HasQuit) RestartClient("has left");
        }
        return Player.Do(() => $"{name} is stuck in {SceneMan.Instance.GetCurrentSceneType()} at {Player.Self?.Transform.Position}, "
            + $"{(IsIdle() ? "free" : "not free")}{(Player.Self is { IsFrozen: true } ? ", frozen" : "")}"
            + $", before them {UIRoot.Front?.Object.Path ?? "nothing"}");
    }

    /// <summary>
    /// Makes the player return to a place where they can walk around. Returns how many seconds this takes, up to the
    /// <paramref name="timeout"/>.
    /// </summary>
    public double MeasureSecondsToLeave(double timeout)
    {
        var began = park.Clock.GetUtcNow();
        double GetSeconds() => (park.Clock.GetUtcNow() - began).TotalSeconds;
        for (var i = 0; GetSeconds() < timeout; i++)
        {
            if (IsIdle() && CanWalk()) return GetSeconds();
            if (FindConfirmButton() is { } yes) PressRandomButton([yes]);
            else if (i % 2 == 0) Press(Key.Escape);
            else Press(ChooseRandom(WalkingKeys), 0.3);
            park.Run(0.5);
        }
        return timeout;
    }

    /// <summary>Returns the button with which the player confirms that they want to leave, or null if they aren't being asked.</summary>
    private SceneObject? FindConfirmButton() => Player.Do(() =>
    {
        if (UIRoot.Front is not { } question) return null;
        var words = string.Concat(question.Object.GetAllBelow<Text>().Select(text => text.Value));
        return words.Contains("确认离开") || !LeaveButtons.Any(words.Contains)
            ? null
            : FindButtons(question)
                .Find(button => button.GetBelow<Text>()?.Value is { } word && (LeaveButtons.Contains(word) || word is "确定" or "是"));
    });

    /// <summary>
    /// Compares the data of the player's client with the server's. Returns the first difference, or null if there is none.
    /// </summary>
    public string? FindDifferenceFromServer() => Player.Do(() =>
    {
        if (park.Server.Find(Player.Uid) is not { Scene: { } scene } real) return $"the server doesn't know where {name} is";
        var here = SceneMan.Instance.GetCurrentSceneType();
        if (SceneMan.ServiceSceneTypeToSceneType(scene.Type) != here) return $"{name} is in {here}, for the server in {scene.Type}";
        var seen = GameManager.Instance.OtherPlayers.Keys.ToHashSet();
        var expectedUids = scene.Players.Select(player => player.Uid).Where(uid => uid != Player.Uid).ToHashSet();
        if (!seen.SetEquals(expectedUids))
            return $"{name} sees {string.Join(" ", seen.Except(expectedUids))} too many and {string.Join(" ", expectedUids.Except(seen))} too few";
        if (microphone.IsOpen && VoiceRoomManager.Instance is { IsMainMicOn: false, IsSubMicOn: false })
            return $"{name}'s microphone is open";
        var coins = (DataManager.Instance.goldCoin, DataManager.Instance.giftCoin);
        return coins == ((ulong)real.Account.Gold, (ulong)real.Account.GiftCoins)
            ? null
            : $"{name} sees {coins} coins, and has {real.Account.Gold} and {real.Account.GiftCoins}";
    });

    private ParkPlayer JoinPark()
    {
        microphone = new SilentMicrophone();
        return park.Join(name, delay, jitter: 0.1, settings => settings with { Voice = microphone });
    }

    private bool IsIdle() => Player.Do(() => !GameManager.CheckNull() && GameManager.Instance is { selfPlayer: not null, IsFree: true }
        && SceneMan.Instance.GetCurrentSceneType() is SceneType.ParkScene or SceneType.MainScene or SceneType.StageScene);

    /// <summary>
    /// Returns whether the player can walk in at least one direction. Trees, walls and the entrances of rides may block the other
    /// directions.
    /// </summary>
    private bool CanWalk() => WalkingKeys.OrderBy(_ => random.Next()).Any(key =>
    {
        var from = Player.Self?.Transform.Position;
        Press(key, 0.5);
        return from is { } start && Player.Self is { } self && Vector3.Distance(start, self.Transform.Position) > 0.3f;
    });

    private List<SceneObject> FindButtons(UIPopWindow? window = null) => Player.Do(() => ButtonSearch.FindAll(Player.World)
        .Where(thing => ButtonSearch.GetPressObstacle(thing) is null && (window is null || thing.GetAbove<UIPopWindow>() == window))
            .ToList());

    private System.Numerics.Vector2? FindOtherPlayerOnScreen() => Player.Do(() =>
    {
        if (GameManager.CheckNull() || GameManager.Instance.OtherPlayers.Count == 0 || Player.World.Visuals.MainCamera is not { } camera)
            return default(System.Numerics.Vector2?);
        var middle = ChooseRandom([.. GameManager.Instance.OtherPlayers.Values]).Transform.Position + new Vector3(0, 0.7f, 0);
        var seen = camera.ToScreen(middle);
        return camera.IsPointInFront(middle) ? new(seen.X, seen.Y) : null;
    });

    private T ChooseRandom<T>(IReadOnlyList<T> items) => items[random.Next(items.Count)];

    private void PressRandomButton(List<SceneObject> buttons)
    {
        if (buttons.Count == 0) return;
        var button = ChooseRandom(buttons);
        var words = Player.Do(() => button.GetBelow<Text>()?.Value);
        Press(Player.Do(() => ButtonSearch.Middle(button)), string.IsNullOrEmpty(words) ? button.Name : words);
    }

    private void Press(System.Numerics.Vector2 screenPosition, string actionToRecord)
    {
        RecordAction(actionToRecord);
        Player.Hand.Press(screenPosition);
        if (random.Next(4) > 0) return;
        RecordAction("again");
        park.Run(random.NextDouble() * 0.3);
        Player.Hand.Press(screenPosition);
    }

    private void Press(Key key, double seconds = 0.05)
    {
        RecordAction($"[{key}]");
        Player.Hand.Press(key, seconds);
    }
}
