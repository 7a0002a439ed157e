using Microsoft.Extensions.Time.Testing;
using Platform;

namespace Client.Tests;

/// <summary>One player of a <see cref="TestPark"/>, with a whole client of their own.</summary>
public sealed class ParkPlayer : IDisposable
{
    private readonly TestPark park;
    private readonly Stage stage;

    internal ParkPlayer(TestPark park, string name, FakeTimeProvider clock, IConnector lines, Func<ClientSettings, ClientSettings>? equip)
    {
        this.park = park;
        var host = new QuietHost { Start = new StartParameters { account = name, token = "secret of " + name, nick_name = name } };
        stage = new Stage(clock, host, lines);
        var settings = ClientSettings.Current with { HasAllContent = true };
        (equip?.Invoke(settings) ?? settings).Install(World);
        Hand = new Hand(World, park.Run);
        stage.StepOut();
    }

    /// <summary>Mouse and keys of this player; everybody lives on meanwhile.</summary>
    public Hand Hand { get; }

    public World World => stage.World;

    /// <summary>What lies between this player and the server, when it takes time.</summary>
    public SlowConnector? Road { get; init; }

    public QuietHost Host => stage.Host;

    public List<string> Errors => stage.Errors;

    public SelfPlayer? Self => Do(() => GameManager.CheckNull() ? null : GameManager.Instance.selfPlayer);

    public long Uid => Do(() => DataManager.Instance.uid);

    /// <inheritdoc cref="Hand.Press(string, Component?, double)"/>
    public void Press(string what, Component? inside = null) => Hand.Press(what, inside);

    /// <inheritdoc cref="Hand.Press(Action)"/>
    public void Press(Action deed) => Hand.Press(deed);

    /// <inheritdoc cref="Hand.Press(Component, double)"/>
    public void Press(Component thing) => Hand.Press(thing);

    /// <summary>Does something in this player's client.</summary>
    public void Do(Action action)
    {
        using var _ = World.Enter();
        action();
    }

    /// <inheritdoc cref="Do(Action)"/>
    public T Do<T>(Func<T> action)
    {
        using var _ = World.Enter();
        return action();
    }

    /// <summary>Another player as this one sees them, or none.</summary>
    public Player? See(ParkPlayer other) => Do(() => GameManager.Instance.GetPlayer(other.Uid));

    /// <summary>All words that stand on this player's screen, or in one part of it.</summary>
    public List<string> Read(Component? inside = null) => Do(() =>
    {
        var texts = inside is null ? World.FindAll<Text>() : inside.Object.GetAllBelow<Text>();
        return texts.Select(text => text.Value).Where(words => words.Length > 0).ToList();
    });

    /// <summary>The names of all sounds that reach this player from now on.</summary>
    public List<string> Listen()
    {
        var heard = new List<string>();
        World.Sounds.Began += source =>
        {
            if (source.HeardVolume > 0) heard.Add(Path.GetFileNameWithoutExtension(source.Clip!.Name));
        };
        return heard;
    }

    /// <summary>The window that stands in front, or none.</summary>
    public UIPopWindow? Window => Do(() => UISocialize.Current ?? UIManager.Instance.GetTopPopWindow());

    /// <summary>Puts the own character where a trigger of this name waits for it.</summary>
    /// <param name="aside">Where from its middle.</param>
    public void WalkInto(string zone, Vector3 aside = default) => Do(() =>
    {
        var (min, max) = World.FindAll<Collider>().First(collider => collider.IsTrigger && collider.Object.Name == zone).Bounds;
        Self!.ForceSetPosition((((min + max) / 2) with { Y = Math.Max(min.Y, 0) }) + aside);
    });

    /// <summary>Presses a button of the question that the player has just been asked.</summary>
    public void Answer(string button)
    {
        UIMsgSecondaryBtnItem? Find() =>
            Do(() => World.FindAll<UIMsgSecondaryBtnItem>().FirstOrDefault(item => item.m_BtnTxt.Value == button));
        park.RunUntil(() => Find() is not null);
        Press(Find()!.OnBtnClick);
    }

    public void Dispose() => stage.Dispose();
}
