using System.Numerics;

namespace Engine;

/// <summary>Throws small meshes about: sparks, petals, smoke, confetti.</summary>
public sealed class Particles : Component
{
    private Particle[] all = [];
    private float owed;
    private float playedFor;

    public Mesh? Mesh { get; set; }

    /// <summary>How many come each second.</summary>
    public float Rate { get; set; } = 10;

    /// <summary>How many come at once at the start of each round.</summary>
    public int Burst { get; set; }

    /// <summary>Seconds of a round; it begins anew when looping.</summary>
    public float Duration { get; set; } = 1;

    public bool IsLooping { get; set; }

    public bool PlaysOnEnable { get; set; } = true;

    /// <summary>The least and the most seconds that one lives.</summary>
    public Vector2 Life { get; set; } = new(1);

    public Vector2 Speed { get; set; } = new(1);

    /// <summary>How far from the object's up axis they fly, in degrees.</summary>
    public float Spread { get; set; } = 30;

    /// <summary>Half the size of the box in which they begin.</summary>
    public Vector3 Room { get; set; }

    public Vector3 Pull { get; set; } = new(0, -2, 0);

    /// <summary>Their size at the beginning and at the end of their life.</summary>
    public Vector2 Size { get; set; } = new(0.2f, 0);

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = Color.White;

    /// <summary>How much of their colour they give off by themselves.</summary>
    public float Glow { get; set; } = 0.4f;

    public int Most { get; set; } = 200;

    [NotASetting]
    public bool IsPlaying { get; private set; }

    /// <summary>Some still fly, or more will come.</summary>
    public bool IsAlight => IsPlaying || Count > 0;

    public int Count { get; private set; }

    public ReadOnlySpan<Particle> Flying => all.AsSpan(0, Count);

    public void Play()
    {
        IsPlaying = true;
        playedFor = 0;
        Throw(Burst);
    }

    /// <summary>Lets no more come; those that fly end their life.</summary>
    public void Stop(bool clear = false)
    {
        IsPlaying = false;
        if (clear) Count = 0;
    }

    protected override void OnEnable()
    {
        World.Visuals.Particles.Add(this);
        if (PlaysOnEnable) Play();
    }

    protected override void OnDisable()
    {
        World.Visuals.Particles.Remove(this);
        Stop(clear: true);
    }

    protected override void OnFrame()
    {
        var delta = World.Time.Delta;
        for (var i = 0; i < Count; i++)
        {
            ref var one = ref all[i];
            one.Age += delta;
            if (one.Age >= one.Life)
            {
                all[i--] = all[--Count];
                continue;
            }
            one.Velocity += Pull * delta;
            one.Position += one.Velocity * delta;
            one.Turn += one.Spin * delta;
        }
        if (!IsPlaying) return;
        playedFor += delta;
        owed += Rate * delta;
        Throw((int)owed);
        owed -= (int)owed;
        if (playedFor < Duration) return;
        if (IsLooping) Play();
        else IsPlaying = false;
    }

    private void Throw(int count)
    {
        if (all.Length == 0) all = new Particle[Most];
        var random = World.Random;
        for (var i = 0; i < count && Count < all.Length; i++)
        {
            var tilt = Spread * MathF.Sqrt(random.NextSingle()) * Angle.ToRadians;
            var around = random.NextSingle() * MathF.Tau;
            var (sin, cos) = MathF.SinCos(tilt);
            var direction = new Vector3(sin * MathF.Cos(around), cos, sin * MathF.Sin(around));
            var start = new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * 2 * Room;
            all[Count++] = new Particle
            {
                Position = Transform.ToWorld(start),
                Velocity = Vector3.Transform(direction, Transform.Rotation) * Between(Speed),
                Life = Between(Life),
                Spin = (random.NextSingle() - 0.5f) * 8,
            };
        }

        float Between(Vector2 range) => range.X + (range.Y - range.X) * random.NextSingle();
    }

    public struct Particle
    {
        public Vector3 Position;
        public Vector3 Velocity;
        public float Age;
        public float Life;
        public float Turn;
        public float Spin;
    }
}
