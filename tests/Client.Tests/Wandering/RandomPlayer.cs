namespace Client.Tests.Wandering;

/// <summary>
/// Simulates a player who presses buttons and keys at random. Afterwards, they must be able to return to a place where they can walk
/// around.
/// </summary>
internal sealed class RandomPlayer
{
    private const float EarShot = 3;
    private const int DeedsTold = 25;
    private const int LongestWayOut = 600;
    private const double LongestDelay = 0.2;

    private static readonly Key[] Steps = [Key.W, Key.A, Key.S, Key.D];
    private static readonly string[] WaysOut = ["离开", "返航", "投降", "退出"];
    private static readonly string[] WaysOn = ["立即前往", "加入", "准备", "开始游戏", "开始匹配", "不等了", "好的", "留在这里"];
    private static readonly Key[] OtherKeys = [Key.Space, Key.F, Key.Enter, Key.Escape];

    private readonly TestPark park;
    private readonly string name;
    private readonly Random random;
    private readonly double delay;
    private readonly List<string> deeds = [];
    private SilentMicrophone ear = new();

    /// <param name="player">The player to control, or null to let a new one join the park.</param>
    public RandomPlayer(TestPark park, string name, Random random, ParkPlayer? player = null)
    {
        (this.park, this.name, this.random) = (park, name, random);
        delay = random.NextDouble() * LongestDelay;
        Player = player ?? Join();
    }

    public ParkPlayer Player { get; private set; }

    /// <summary>What the player has done recently.</summary>
    public string Story => $"{name}: {string.Join(", ", deeds.TakeLast(DeedsTold))}";

    public void Note(string deed) => deeds.Add(deed);

    /// <summary>Does one thing at random, such as pressing a button or walking.</summary>
    public void Act()
    {
        switch (random.Next(20))
        {
            case < 12:
                PressOneOf(Buttons());
                break;
            case < 15:
                Press(Pick(Steps), random.NextDouble() * 2);
                break;
            case < 17:
                Press(Pick(OtherKeys));
                break;
            case < 19:
                if (FindSomebody() is { } place) Press(place, "somebody");
                break;
            default:
                Press(new System.Numerics.Vector2(random.NextSingle(), random.NextSingle()) * Player.World.Surface.Size, "anywhere");
                break;
        }
        if (Player.Host.HasQuit) ComeBack("has left");
    }

    /// <summary>Closes the player's game without warning, as in a power failure, and lets them join the park again.</summary>
    public void ComeBack(string why = "is gone")
    {
        Note(why);
        park.Leave(Player);
        Player = Join();
    }

    /// <summary>Interrupts the player's connection for up to four seconds.</summary>
    public void LoseLine()
    {
        Note("is cut off");
        Player.Road?.Cut(random.NextDouble() * 4);
    }

    /// <summary>Presses the next button that brings a player closer to a game: accept an invitation, get ready, or start.</summary>
    /// <param name="except">The text of a button that must not be pressed.</param>
    public static void PressOn(ParkPlayer player, string except = "")
    {
        foreach (var word in WaysOn.Where(word => word != except))
        {
            if (!player.Do(() => ButtonSearch.Find(player.World, word) is { } button && ButtonSearch.WhyNot(button) is null)) continue;
            player.Press(word);
            return;
        }
    }

    /// <summary>Moves the player next to another one in the same scene.</summary>
    public void JoinSide(RandomPlayer other)
    {
        var place = other.Player.Self!.Transform.Position;
        Player.Do(() => Player.Self!.ForceSetPosition(Player.Self.FindStandingPlace(place)));
    }

    /// <summary>Compares what two players who stand side by side see.</summary>
    /// <returns>The first difference, or null if there is none.</returns>
    public string? DiffersFrom(RandomPlayer other)
    {
        var (self, seen) = (other.Player.Self!, Player.See(other.Player));
        if (seen is null) return $"{name} doesn't see {other.name}";
        // Allow a small difference, because a player who was moved into a wall is seen in front of it.
        if (Vector3.Distance(seen.Transform.Position, self.Transform.Position) > 1)
            return $"{name} sees {other.name} at {seen.Transform.Position} in place of {self.Transform.Position}";
        if (seen.avatarID != self.avatarID) return $"{name} sees {other.name} as {seen.avatarID} in place of {self.avatarID}";
        if (Seats(Player).Except(Seats(other.Player)).FirstOrDefault() is { } seat) return $"{name} alone sees {seat}";
        // Players who stand side by side may still have different voice channels: during a contest, in a crowd, or if one of them has
        // blocked someone.
        if (Player.Do(() => SceneMan.Instance.GetCurrentSceneType()) != SceneType.ParkScene
            || HasBlocked(Player) || HasBlocked(other.Player)
            || Vector3.Distance(Player.Self!.Transform.Position, self.Transform.Position) > EarShot)
            return null;
        var (talk, others) = (TalkOf(Player), TalkOf(other.Player));
        return talk is not null && talk == others
            ? null
            : $"{name} is in the talk {talk ?? "of nobody"}, {other.name} in {others ?? "that of nobody"}";

        static string? TalkOf(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

        // Ignore riders on the train, because a player who joined during the ride sees them at the station.
        static IEnumerable<string> Seats(ParkPlayer player) => player.Do(() => GameManager.Instance.OtherPlayers.Values
            .Where(one => one.IsCarried && one.Object.GetAbove<Carriage>() is null)
            .Select(one => $"{one.playerData.nick_name} on {one.Object.Parent!.Path}").ToList());

        static bool HasBlocked(ParkPlayer player) =>
            player.Do(() => DataManager.Instance.banList.Count + DataManager.Instance.byBanList.Count > 0);
    }

    /// <summary>Makes the player return to a place where they can walk around.</summary>
    /// <returns>Where they are stuck, or null if they can walk.</returns>
    public string? WhyNotFree()
    {
        for (var i = 0; i < LongestWayOut; i++)
        {
            if (IsFree() && Walks() && !Player.Host.HasQuit) return null;
            switch (random.Next(4))
            {
                case < 2:
                    Press(Key.Escape);
                    break;
                case 2:
                    PressOneOf(Buttons(Player.Do(() => UIRoot.Front)));
                    break;
                default:
                    // Players can leave many seats simply by walking away.
                    Press(Pick(Steps), 0.5);
                    break;
            }
            // Wait longer each time, because reading files can take long on a busy machine.
            Thread.Sleep(i / 10);
            park.Run(0.5);
            if (Player.Host.HasQuit) ComeBack("has left");
        }
        return Player.Do(() => $"{name} is stuck in {SceneMan.Instance.GetCurrentSceneType()} at {Player.Self?.Transform.Position}, "
            + $"{(IsFree() ? "free" : "not free")}{(Player.Self is { IsFrozen: true } ? ", frozen" : "")}"
            + $", before them {UIRoot.Front?.Object.Path ?? "nothing"}");
    }

    /// <summary>
    /// Makes the player return to a place where they can walk around. They press only what a real player would press to leave, and don't
    /// quit the program.
    /// </summary>
    /// <returns>How many seconds it took, or <paramref name="most"/> if they didn't succeed.</returns>
    public double Leave(double most)
    {
        var began = park.Clock.GetUtcNow();
        double Passed() => (park.Clock.GetUtcNow() - began).TotalSeconds;
        for (var i = 0; Passed() < most; i++)
        {
            if (IsFree() && Walks()) return Passed();
            if (FindYes() is { } yes) PressOneOf([yes]);
            else if (i % 2 == 0) Press(Key.Escape);
            else Press(Pick(Steps), 0.3);
            park.Run(0.5);
        }
        return most;
    }

    /// <summary>Returns the button with which the player confirms that they want to leave, or null if they aren't being asked.</summary>
    private SceneObject? FindYes() => Player.Do(() =>
    {
        if (UIRoot.Front is not { } question) return null;
        var words = string.Concat(question.Object.GetAllBelow<Text>().Select(text => text.Value));
        return words.Contains("确认离开") || !WaysOut.Any(words.Contains)
            ? null
            : Buttons(question)
                .Find(button => button.GetBelow<Text>()?.Value is { } word && (WaysOut.Contains(word) || word is "确定" or "是"));
    });

    /// <summary>Compares what the player's client knows with the server.</summary>
    /// <returns>The first difference, or null if there is none.</returns>
    public string? Differs() => Player.Do(() =>
    {
        if (park.Server.Find(Player.Uid) is not { Scene: { } scene } real) return $"the server doesn't know where {name} is";
        var here = SceneMan.Instance.GetCurrentSceneType();
        if (SceneMan.ServiceSceneTypeToSceneType(scene.Type) != here) return $"{name} is in {here}, for the server in {scene.Type}";
        var seen = GameManager.Instance.OtherPlayers.Keys.ToHashSet();
        var there = scene.Players.Select(player => player.Uid).Where(uid => uid != Player.Uid).ToHashSet();
        if (!seen.SetEquals(there))
            return $"{name} sees {string.Join(" ", seen.Except(there))} too many and {string.Join(" ", there.Except(seen))} too few";
        if (ear.IsOpen && VoiceRoomManager.Instance is { IsMainMicOn: false, IsSubMicOn: false }) return $"{name}'s microphone is open";
        var coins = (DataManager.Instance.goldCoin, DataManager.Instance.giftCoin);
        return coins == ((ulong)real.Account.Gold, (ulong)real.Account.GiftCoins)
            ? null
            : $"{name} sees {coins} coins, and has {real.Account.Gold} and {real.Account.GiftCoins}";
    });

    private ParkPlayer Join()
    {
        ear = new SilentMicrophone();
        return park.Join(name, delay, jitter: 0.1, settings => settings with { Voice = ear });
    }

    private bool IsFree() => Player.Do(() => !GameManager.CheckNull() && GameManager.Instance is { selfPlayer: not null, IsFree: true }
        && SceneMan.Instance.GetCurrentSceneType() is SceneType.ParkScene or SceneType.MainScene or SceneType.StageScene);

    /// <summary>
    /// Returns whether the player can walk in at least one direction. Trees, walls and the entrances of rides may block the others.
    /// </summary>
    private bool Walks() => Steps.OrderBy(_ => random.Next()).Any(key =>
    {
        var from = Player.Self?.Transform.Position;
        Press(key, 0.5);
        return from is { } start && Player.Self is { } self && Vector3.Distance(start, self.Transform.Position) > 0.3f;
    });

    private List<SceneObject> Buttons(UIPopWindow? window = null) => Player.Do(() => ButtonSearch.All(Player.World)
        .Where(thing => ButtonSearch.WhyNot(thing) is null && (window is null || thing.GetAbove<UIPopWindow>() == window)).ToList());

    private System.Numerics.Vector2? FindSomebody() => Player.Do(() =>
    {
        if (GameManager.CheckNull() || GameManager.Instance.OtherPlayers.Count == 0 || Player.World.Visuals.Main is not { } camera)
            return default(System.Numerics.Vector2?);
        var middle = Pick([.. GameManager.Instance.OtherPlayers.Values]).Transform.Position + new Vector3(0, 0.7f, 0);
        var seen = camera.ToScreen(middle);
        return camera.IsInFront(middle) ? new(seen.X, seen.Y) : null;
    });

    private T Pick<T>(IReadOnlyList<T> all) => all[random.Next(all.Count)];

    private void PressOneOf(List<SceneObject> buttons)
    {
        if (buttons.Count == 0) return;
        var button = Pick(buttons);
        var words = Player.Do(() => button.GetBelow<Text>()?.Value);
        Press(Player.Do(() => ButtonSearch.Middle(button)), string.IsNullOrEmpty(words) ? button.Name : words);
    }

    private void Press(System.Numerics.Vector2 place, string what)
    {
        Note(what);
        Player.Hand.Press(place);
        if (random.Next(4) > 0) return;
        Note("again");
        park.Run(random.NextDouble() * 0.3);
        Player.Hand.Press(place);
    }

    private void Press(Key key, double seconds = 0.05)
    {
        Note($"[{key}]");
        Player.Hand.Press(key, seconds);
    }
}
