using Microsoft.Extensions.Time.Testing;
using Platform;

namespace Client.Tests;

/// <summary>A player in a <see cref="TestPark"/>, with a complete client of their own.</summary>
public sealed class ParkPlayer : IDisposable
{
    private readonly TestPark park;
    private readonly Stage stage;

    internal ParkPlayer(
        TestPark park, string name, FakeTimeProvider clock, IConnector connector, Func<ClientSettings, ClientSettings>? configure)
    {
        this.park = park;
        var host = new TestHostApp { Start = new StartParameters { account = name, token = "secret of " + name, nick_name = name } };
        stage = new Stage(clock, host, connector);
        var settings = ClientSettings.Current with { HasAllContent = true };
        (configure?.Invoke(settings) ?? settings).ApplyTo(World);
        Hand = new Hand(World, park.Run);
        stage.LeaveWorld();
    }

    /// <summary>Simulates this player's mouse and keyboard. The whole park keeps running during each action.</summary>
    public Hand Hand { get; }

    public World World => stage.World;

    /// <summary>The simulated network connection between this player and the server, or null if it has no delay.</summary>
    public SlowConnector? Connection { get; init; }

    public TestHostApp HostApp => stage.Host;

    public List<string> Errors => stage.Errors;

    public SelfPlayer? Self => Do(() => GameManager.CheckNull() ? null : GameManager.Instance.selfPlayer);

    public long Uid => Do(() => DataManager.Instance.uid);

    /// <summary>Clicks a button, given its text or its name in the window's template.</summary>
    public void Press(string button, Component? inside = null) => Hand.Press(button, inside);

    /// <summary>Clicks the button that calls the given method.</summary>
    public void Press(Action buttonHandler) => Hand.Press(buttonHandler);

    public void Press(Component button) => Hand.Press(button);

    /// <summary>Runs code in this player's client.</summary>
    public void Do(Action clientCode)
    {
        using var _ = World.Enter();
        clientCode();
    }

    /// <summary>Runs code in this player's client, and returns its result.</summary>
    public T Do<T>(Func<T> clientCode)
    {
        using var _ = World.Enter();
        return clientCode();
    }

    /// <summary>Returns another player's character as this player's client sees it, or null if it isn't in the scene.</summary>
    public Player? See(ParkPlayer otherPlayer) => Do(() => GameManager.Instance.GetPlayer(otherPlayer.Uid));

    /// <summary>Returns all texts on this player's screen, or only those in one part of it.</summary>
    public List<string> ReadTexts(Component? parent = null) => Do(() =>
    {
        var texts = parent is null ? World.FindAll<Text>() : parent.Object.GetAllBelow<Text>();
        return texts.Select(text => text.Value).Where(words => words.Length > 0).ToList();
    });

    /// <summary>Returns a list that collects the names of all sounds that this player hears from now on.</summary>
    public List<string> RecordSounds()
    {
        var heard = new List<string>();
        World.Sounds.SoundStarted += source =>
        {
            if (source.HeardVolume > 0) heard.Add(Path.GetFileNameWithoutExtension(source.Clip!.Name));
        };
        return heard;
    }

    /// <summary>The frontmost window, or null if none is open.</summary>
    public UIPopWindow? Window => Do(() => UISocialize.Current ?? UIManager.Instance.GetTopPopWindow());

    /// <summary>Puts the player's character into a trigger area, such as the entrance of a ride.</summary>
    /// <param name="zone">The name of the area.</param>
    /// <param name="offset">The position relative to the centre of the area.</param>
    public void WalkInto(string zone, Vector3 offset = default) => Do(() =>
    {
        var (min, max) = World.FindAll<Collider>().First(collider => collider.IsTrigger && collider.Object.Name == zone).Bounds;
        Self!.ForceSetPosition((((min + max) / 2) with { Y = Math.Max(min.Y, 0) }) + offset);
    });

    /// <summary>Waits for a question to appear, and clicks the button with this text.</summary>
    public void AnswerQuestion(string button)
    {
        UIMsgSecondaryBtnItem? Find() =>
            Do(() => World.FindAll<UIMsgSecondaryBtnItem>().FirstOrDefault(item => item.m_BtnTxt.Value == button));
        park.RunUntil(() => Find() is not null);
        Press(Find()!.OnBtnClick);
    }

    public void Dispose() => stage.Dispose();
}
