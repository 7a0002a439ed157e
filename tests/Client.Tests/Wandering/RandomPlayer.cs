namespace Client.Tests.Wandering;

/// <summary>
/// Somebody who presses whatever they see, now and then twice, on a line of their own, and finds the way out of it when they have
/// had enough.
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

    /// <param name="player">Who it is, if they have been in the park for a while.</param>
    public RandomPlayer(TestPark park, string name, Random random, ParkPlayer? player = null)
    {
        (this.park, this.name, this.random) = (park, name, random);
        delay = random.NextDouble() * LongestDelay;
        Player = player ?? Join();
    }

    public ParkPlayer Player { get; private set; }

    /// <summary>What the player has done last.</summary>
    public string Story => $"{name}: {string.Join(", ", deeds.TakeLast(DeedsTold))}";

    public void Note(string deed) => deeds.Add(deed);

    /// <summary>Does the next thing that comes to mind.</summary>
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

    /// <summary>The window is closed, or the power is gone; the player begins anew.</summary>
    public void ComeBack(string why = "is gone")
    {
        Note(why);
        park.Leave(Player);
        Player = Join();
    }

    /// <summary>For some seconds nothing gets through.</summary>
    public void LoseLine()
    {
        Note("is cut off");
        Player.Road?.Cut(random.NextDouble() * 4);
    }

    /// <summary>Somebody who wants to play goes along with their friend, and presses what a lobby offers next.</summary>
    public static void PressOn(ParkPlayer player, string except = "")
    {
        foreach (var word in WaysOn.Where(word => word != except))
        {
            if (!player.Do(() => ButtonSearch.Find(player.World, word) is { } button && ButtonSearch.WhyNot(button) is null)) continue;
            player.Press(word);
            return;
        }
    }

    /// <summary>Stands beside somebody, in the same scene. Whoever is on a roof has no room for two steps.</summary>
    public void JoinSide(RandomPlayer other)
    {
        var place = other.Player.Self!.Transform.Position;
        Player.Do(() => Player.Self!.ForceSetPosition(Player.Self.FindStandingPlace(place)));
    }

    /// <summary>What two who stand side by side have otherwise than each other; none when all is well between them.</summary>
    public string? DiffersFrom(RandomPlayer other)
    {
        var (self, seen) = (other.Player.Self!, Player.See(other.Player));
        if (seen is null) return $"{name} doesn't see {other.name}";
        // Whoever was put into a wall is seen before it.
        if (Vector3.Distance(seen.Transform.Position, self.Transform.Position) > 1)
            return $"{name} sees {other.name} at {seen.Transform.Position} in place of {self.Transform.Position}";
        if (seen.avatarID != self.avatarID) return $"{name} sees {other.name} as {seen.avatarID} in place of {self.avatarID}";
        if (Seats(Player).Except(Seats(other.Player)).FirstOrDefault() is { } seat) return $"{name} alone sees {seat}";
        // In a contest teams keep to themselves.
        // Whoever has blocked somebody, or was blocked, also keeps away from those who talk with them.
        // And in a crowd there may be no room for them within earshot.
        if (Player.Do(() => SceneMan.Instance.GetCurrentSceneType()) != SceneType.ParkScene
            || HasBlocked(Player) || HasBlocked(other.Player)
            || Vector3.Distance(Player.Self!.Transform.Position, self.Transform.Position) > EarShot)
            return null;
        var (talk, others) = (TalkOf(Player), TalkOf(other.Player));
        return talk is not null && talk == others
            ? null
            : $"{name} is in the talk {talk ?? "of nobody"}, {other.name} in {others ?? "that of nobody"}";

        static string? TalkOf(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

        // Who came late doesn't see a train's riders in it.
        static IEnumerable<string> Seats(ParkPlayer player) => player.Do(() => GameManager.Instance.OtherPlayers.Values
            .Where(one => one.IsCarried && one.Object.GetAbove<Carriage>() is null)
            .Select(one => $"{one.playerData.nick_name} on {one.Object.Parent!.Path}").ToList());

        static bool HasBlocked(ParkPlayer player) =>
            player.Do(() => DataManager.Instance.banList.Count + DataManager.Instance.byBanList.Count > 0);
    }

    /// <summary>Goes back to where one walks about.</summary>
    /// <returns>What keeps the player for good; none when they are free.</returns>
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
                    // Many seats let go of whoever wants to walk.
                    Press(Pick(Steps), 0.5);
                    break;
            }
            // A busy machine keeps those waiting who read files.
            Thread.Sleep(i / 10);
            park.Run(0.5);
            if (Player.Host.HasQuit) ComeBack("has left");
        }
        return Player.Do(() => $"{name} is stuck in {SceneMan.Instance.GetCurrentSceneType()} at {Player.Self?.Transform.Position}, "
            + $"{(IsFree() ? "free" : "not free")}{(Player.Self is { IsFrozen: true } ? ", frozen" : "")}"
            + $", before them {UIRoot.Front?.Object.Path ?? "nothing"}");
    }

    /// <summary>Wants to go where one walks about, and presses what people press for it: no other button, and none that ends the game.</summary>
    /// <returns>After how many seconds they are free; <paramref name="most"/> when they never are.</returns>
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

    /// <summary>The button that says yes to whether the player really wants to go.</summary>
    private SceneObject? FindYes() => Player.Do(() =>
    {
        if (UIRoot.Front is not { } question) return null;
        var words = string.Concat(question.Object.GetAllBelow<Text>().Select(text => text.Value));
        return words.Contains("确认离开") || !WaysOut.Any(words.Contains)
            ? null
            : Buttons(question)
                .Find(button => button.GetBelow<Text>()?.Value is { } word && (WaysOut.Contains(word) || word is "确定" or "是"));
    });

    /// <summary>What this player's game has otherwise than the server; none when they agree.</summary>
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

    /// <summary>Some way is free of trees and walls, and of entrances that ask what the player wants there.</summary>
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
