namespace Client;

/// <summary>A card or an egg that flies across the table in Bomb Cat.</summary>
public sealed class SubGameBombCatCard : Component
{
    private Vector3 from;
    private Vector3 to;
    private float duration;
    private float age = -1;
    private Action? onArrived;

    public bool IsMoving => age >= 0;

    public void Fly(Vector3 from, Vector3 to, float flightTime, Action? onArrived)
    {
        (this.from, this.to, duration, age, this.onArrived) = (from, to, flightTime, 0, onArrived);
        Transform.Position = from;
    }

    protected override void OnFrame()
    {
        if (age < 0) return;
        age += World.Time.Delta;
        var share = Math.Min(age / duration, 1);
        // Slow down towards the end of the flight.
        Transform.Position = Vector3.Lerp(from, to, 1 - (1 - share) * (1 - share)) + new Vector3(0, 0.5f * MathF.Sin(share * MathF.PI), 0);
        if (share < 1) return;
        age = -1;
        onArrived?.Invoke();
    }
}
