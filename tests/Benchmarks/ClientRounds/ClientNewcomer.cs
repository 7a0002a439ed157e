using Client.Tests;

namespace Benchmarks;

/// <summary>Somebody who plays a game for the first time: sees what is near, is slow to react, and makes mistakes.</summary>
internal abstract class ClientNewcomer(ParkPlayer player, int seed)
{
    protected ParkPlayer Player => player;

    protected Random Random { get; } = new(seed);

    /// <summary>Seconds since the round began.</summary>
    protected double Time { get; private set; }

    /// <summary>Seconds until the player does something else.</summary>
    protected double Pause { get; set; }

    /// <summary>How often the player looks up, in seconds.</summary>
    protected virtual double Step => 0.1;

    /// <summary>Most games are the same each time; where it gets harder, this many rounds are played in a row.</summary>
    public virtual int InARow => 1;

    /// <summary>Somebody else who is new to it and plays along.</summary>
    public ClientNewcomer? Friend { get; init; }

    public RoundResult Play(TestPark park, double longest)
    {
        Time = 0;
        while (player.Do(() => !HasBegun)) park.Run(Step);
        while (Time < longest && player.Do(() => !IsOver))
        {
            Live();
            Friend?.Live();
            park.Run(Step);
            Time += Step;
        }
        return player.Do(Sum);
    }

    private void Live()
    {
        Pause -= Step;
        player.Do(() =>
        {
            Look();
            if (Pause <= 0) Act();
        });
    }

    protected abstract bool HasBegun { get; }

    protected abstract bool IsOver { get; }

    /// <summary>Takes note of what happens.</summary>
    protected virtual void Look() { }

    /// <summary>Does the next thing, and says in <see cref="Pause"/> how long it takes.</summary>
    protected abstract void Act();

    protected abstract RoundResult Sum();

    /// <summary>Wants another round.</summary>
    public virtual void PlayOn(TestPark park) { }

    protected double Between(double least, double most) => least + Random.NextDouble() * (most - least);
}
