using Client.Tests;

namespace Benchmarks;

/// <summary>A simulated new player who plays a mini-game with the real client, slowly and with mistakes.</summary>
internal abstract class ClientNewcomer(ParkPlayer player, int seed)
{
    protected ParkPlayer Player => player;

    protected Random Random { get; } = new(seed);

    /// <summary>Seconds since the round began.</summary>
    protected double Time { get; private set; }

    protected double SecondsUntilAction { get; set; }

    /// <summary>Seconds between two updates of the simulated player.</summary>
    protected virtual double SecondsPerUpdate => 0.1;

    /// <summary>How many rounds to play in a row, for games in which the levels get harder.</summary>
    public virtual int RoundsInARow => 1;

    /// <summary>Another simulated new player in the same round, or null.</summary>
    public ClientNewcomer? Friend { get; init; }

    public RoundResult PlayRound(TestPark park, double timeout)
    {
        Time = 0;
        while (player.Do(() => !HasRoundStarted)) park.Run(SecondsPerUpdate);
        while (Time < timeout && player.Do(() => !IsRoundOver))
        {
            ActWhenReady();
            Friend?.ActWhenReady();
            park.Run(SecondsPerUpdate);
            Time += SecondsPerUpdate;
        }
        return player.Do(CreateResult);
    }

    private void ActWhenReady()
    {
        SecondsUntilAction -= SecondsPerUpdate;
        player.Do(() =>
        {
            RecordProgress();
            if (SecondsUntilAction <= 0) TakeNextAction();
        });
    }

    protected abstract bool HasRoundStarted { get; }

    protected abstract bool IsRoundOver { get; }

    /// <summary>Records what has happened in the game since the last update.</summary>
    protected virtual void RecordProgress() { }

    /// <summary>Takes an action, and sets <see cref="SecondsUntilAction"/> to the time until the next one.</summary>
    protected abstract void TakeNextAction();

    protected abstract RoundResult CreateResult();

    public virtual void StartNextRound(TestPark park) { }

    protected double GetRandomNumber(double min, double max) => min + Random.NextDouble() * (max - min);
}
