using Client.Tests;

namespace Benchmarks;

/// <summary>
/// A simulated new player, who plays a mini-game with the real client. They react slowly, notice only what is near, and make mistakes.
/// </summary>
internal abstract class ClientNewcomer(ParkPlayer player, int seed)
{
    protected ParkPlayer Player => player;

    protected Random Random { get; } = new(seed);

    /// <summary>Seconds since the round began.</summary>
    protected double Time { get; private set; }

    /// <summary>Seconds until the simulated player's next action.</summary>
    protected double Pause { get; set; }

    /// <summary>Seconds between two updates of the simulated player.</summary>
    protected virtual double Step => 0.1;

    /// <summary>How many rounds to play in a row. Only games whose levels get harder need more than one.</summary>
    public virtual int InARow => 1;

    /// <summary>Another simulated new player in the same round, or null.</summary>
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

    /// <summary>Records what has happened in the game since the last update.</summary>
    protected virtual void Look() { }

    /// <summary>Takes the next action, and sets <see cref="Pause"/> to the seconds until the one after.</summary>
    protected abstract void Act();

    protected abstract RoundResult Sum();

    /// <summary>Starts another round when the last one is over.</summary>
    public virtual void PlayOn(TestPark park) { }

    protected double Between(double least, double most) => least + Random.NextDouble() * (most - least);
}
