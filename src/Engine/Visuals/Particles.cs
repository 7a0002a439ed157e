using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Emits many small pictures or meshes along the object's up axis. <see cref="Play"/>, <see cref="Stop"/> and <see cref="Clear"/> also
/// control the particles of its child objects.
/// </summary>
public sealed class Particles : FlatVisual
{
    private readonly List<Particle> living = [];
    private float age;
    private float due;
    private bool isEmitting;
    private bool isDone = true;

    /// <summary>Whether the effect starts each time its object is activated.</summary>
    public bool PlaysOnEnable { get; set; } = true;

    public bool IsLooping { get; set; }

    /// <summary>The length of the effect in seconds. A looping effect starts again after this time.</summary>
    public float Duration { get; set; } = 1;

    /// <summary>The number of new particles per second.</summary>
    public float Rate { get; set; } = 10;

    /// <summary>
    /// The number of particles that appear at once when the effect starts. In a looping effect, they appear in each loop.
    /// </summary>
    public int Burst { get; set; }

    /// <summary>The shortest and the longest lifetime of a particle, in seconds.</summary>
    public Vector2 Life { get; set; } = new(1);

    /// <summary>The lowest and the highest speed of a new particle, in units per second.</summary>
    public Vector2 Speed { get; set; } = new(1);

    /// <summary>
    /// The largest angle between a new particle's direction and the up axis, in degrees. At 180 degrees, particles fly in all directions.
    /// </summary>
    public float Spread { get; set; } = 25;

    /// <summary>Half the size of the box in which new particles appear, in units.</summary>
    public Vector3 Room { get; set; }

    /// <summary>The acceleration of the particles, for example due to gravity, in units per second squared.</summary>
    public Vector3 Pull { get; set; } = new(0, -2, 0);

    /// <summary>How strongly the air slows the particles down. If it is 0, they keep their speed.</summary>
    public float Drag { get; set; }

    /// <summary>The smallest and the largest size of a new particle, in units.</summary>
    public Vector2 Size { get; set; } = new(0.2f);

    /// <summary>The size of a particle at the end of its life, as a multiple of its first size.</summary>
    public float EndSize { get; set; } = 1;

    public Color StartColor { get; set; } = Color.White;

    /// <summary>If this is set, each particle starts with a random colour between <see cref="StartColor"/> and this one.</summary>
    public Color? OtherColor { get; set; }

    /// <summary>The colour by which a particle's own colour is multiplied at the end of its life. The change is gradual.</summary>
    public Color EndColor { get; set; } = new(1, 1, 1, 0);

    /// <summary>The smallest and the largest angle by which a new particle is rotated, in degrees.</summary>
    public Vector2 Angle { get; set; }

    /// <summary>The lowest and the highest speed at which a particle rotates, in degrees per second.</summary>
    public Vector2 Spin { get; set; }

    /// <summary>Whether the particles brighten everything behind them, like light.</summary>
    public bool Glows { get; set; }

    /// <summary>Whether existing particles follow the object. If not, they keep moving independently.</summary>
    public bool IsLocal { get; set; }

    /// <summary>Whether the bottom of each picture, instead of its centre, is at the particle's position.</summary>
    public bool Stands { get; set; }

    /// <summary>The picture of each particle. If it is null, the particles are soft dots.</summary>
    public Sprite? Picture { get; set; }

    /// <summary>The number of columns and rows, if the picture consists of several smaller ones.</summary>
    public Vector2 Sheet { get; set; } = Vector2.One;

    /// <summary>
    /// Which of the smaller pictures is shown, from 0 for the first to 1 for the last. They are ordered row by row, from the upper left.
    /// </summary>
    public float SheetFrame { get; set; }

    /// <summary>The mesh of each particle, or null if the particles are pictures.</summary>
    public Mesh? Mesh { get; set; }

    /// <summary>The maximum number of particles at the same time.</summary>
    public int Most { get; set; } = 500;

    public EffectEnd AtEnd { get; set; }

    /// <summary>Raised when the last particle has disappeared, and no more will appear.</summary>
    public Signal Ended { get; set; } = new();

    /// <summary>Whether this object or one of its children still shows or emits particles.</summary>
    public bool IsPlaying => AnyInTree(static one => one.isEmitting || one.living.Count > 0);

    public int Count => living.Count;

    internal ReadOnlySpan<Particle> Living => CollectionsMarshal.AsSpan(living);

    /// <summary>Starts the effect from the beginning. Existing particles stay.</summary>
    public void Play() => AnyInTree(static one =>
    {
        one.age = 0;
        one.due = one.Burst;
        one.isEmitting = true;
        one.isDone = false;
        return false;
    });

    /// <summary>Stops the emission of new particles.</summary>
    /// <param name="clearParticles">Whether to remove the existing particles, too.</param>
    public void Stop(bool clearParticles = false)
    {
        AnyInTree(static one => one.isEmitting = false);
        if (clearParticles) Clear();
    }

    /// <summary>Removes all particles immediately. If the effect is playing, new ones still appear.</summary>
    public void Clear() => AnyInTree(static one =>
    {
        one.living.Clear();
        return false;
    });

    internal override (Vector3 Center, float Radius) Bounds
    {
        get
        {
            var radius = 0f;
            foreach (ref readonly var particle in Living) radius = MathF.Max(radius, particle.Position.LengthSquared());
            var center = Transform.Position;
            if (IsLocal) return (center, (MathF.Sqrt(radius) + Size.Y) * Transform.Scale.X);
            radius = 0;
            foreach (ref readonly var particle in Living) radius = MathF.Max(radius, Vector3.DistanceSquared(particle.Position, center));
            return (center, MathF.Sqrt(radius) + Size.Y);
        }
    }

    internal override void Run(float deltaSeconds)
    {
        if (isDone) return;
        // Calculate the exact movement, so that particles fly the same distance at any frame rate.
        var kept = MathF.Exp(-Drag * deltaSeconds);
        var way = Drag > 0 ? (1 - kept) / Drag : deltaSeconds;
        foreach (ref var particle in CollectionsMarshal.AsSpan(living))
        {
            particle.Age += deltaSeconds;
            particle.Velocity += Pull * deltaSeconds;
            particle.Position += particle.Velocity * way;
            particle.Velocity *= kept;
            particle.Angle += particle.Spin * deltaSeconds;
        }
        for (var i = living.Count - 1; i >= 0; i--)
        {
            if (living[i].Age < living[i].Life) continue;
            living[i] = living[^1];
            living.RemoveAt(living.Count - 1);
        }
        if (isEmitting) EmitParticles(deltaSeconds);
        if (isEmitting || living.Count > 0) return;
        isDone = true;
        Ended.Invoke();
        if (AtEnd == EffectEnd.SwitchOff) Object.IsActive = false;
        else if (AtEnd == EffectEnd.Destroy) Object.Destroy();
    }

    internal override void AddQuads(QuadList quads, in Viewpoint view)
    {
        if (Mesh is not null) return;
        var picture = Picture ?? SoftDot.Sprite;
        var cell = Vector2.One / Sheet;
        var frame = (int)Math.Clamp(SheetFrame * Sheet.X * Sheet.Y + 0.001f, 0, Sheet.X * Sheet.Y - 1);
        var corner = new Vector2(frame % (int)Sheet.X, frame / (int)Sheet.X) * cell;
        var uv = new Vector4(corner, corner.X + cell.X, corner.Y + cell.Y);
        var height = (float)picture.Height / picture.Width * Sheet.X / Sheet.Y;
        foreach (ref readonly var particle in Living)
        {
            GetLook(particle, out var place, out var size, out var color);
            var (sin, cos) = MathF.SinCos(particle.Angle * MathF.PI / 180);
            var right = (view.Right * cos + view.Up * sin) * (size / 2);
            var up = (view.Up * cos - view.Right * sin) * (size / 2 * height);
            if (Stands) place.Y += size / 2 * height;
            quads.Add(picture, place, right, up, uv, QuadList.PackColor(color, Glows));
        }
    }

    /// <summary>Returns the position, size and colour of a particle at its current age.</summary>
    internal void GetLook(in Particle particle, out Vector3 position, out float size, out Color color)
    {
        var share = particle.Age / particle.Life;
        position = IsLocal ? Transform.ToWorld(particle.Position) : particle.Position;
        size = particle.Size * float.Lerp(1, EndSize, share);
        if (IsLocal) size *= Transform.Scale.X;
        color = particle.Color * Color.Lerp(Color.White, EndColor, share);
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        living.Clear();
        isEmitting = false;
        isDone = true;
        if (!PlaysOnEnable) return;
        due = Burst;
        age = 0;
        isEmitting = true;
        isDone = false;
    }

    private void EmitParticles(float deltaSeconds)
    {
        age += deltaSeconds;
        due += Rate * deltaSeconds;
        if (age >= Duration)
        {
            if (IsLooping)
            {
                age %= MathF.Max(Duration, 0.01f);
                due += Burst;
            }
            else
            {
                isEmitting = false;
            }
        }
        for (; due >= 1; due--)
            if (living.Count < Most) living.Add(CreateParticle());
    }

    private Particle CreateParticle()
    {
        var random = World.Random;
        var turn = random.NextSingle() * MathF.Tau;
        // Choose a random height instead of a random angle. Otherwise, too many particles would fly close to the up axis.
        var height = float.Lerp(1, MathF.Cos(Math.Clamp(Spread, 0, 180) * MathF.PI / 180), random.NextSingle());
        var width = MathF.Sqrt(MathF.Max(0, 1 - height * height));
        var direction = new Vector3(MathF.Cos(turn) * width, height, MathF.Sin(turn) * width);
        var place = (new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One) * Room;
        return new Particle
        {
            Position = IsLocal ? place : Transform.ToWorld(place),
            Velocity = (IsLocal ? direction : Vector3.Transform(direction, Transform.Rotation)) * GetRandom(Speed),
            Life = MathF.Max(GetRandom(Life), 0.01f),
            Size = GetRandom(Size) * (IsLocal ? 1 : Transform.Scale.X),
            Angle = GetRandom(Angle),
            Spin = GetRandom(Spin),
            Color = OtherColor is { } other ? Color.Lerp(StartColor, other, random.NextSingle()) : StartColor,
        };
    }

    private float GetRandom(Vector2 range) => float.Lerp(range.X, range.Y, World.Random.NextSingle());

    /// <summary>
    /// Calls a function for each <see cref="Particles"/> on this object and its children, until the function returns true.
    /// </summary>
    private bool AnyInTree(Func<Particles, bool> condition) => AnyInTree(Object, condition);

    private static bool AnyInTree(SceneObject root, Func<Particles, bool> condition)
    {
        foreach (var component in root.ComponentList)
            if (component is Particles particles && condition(particles)) return true;
        foreach (var child in root.ChildList)
            if (AnyInTree(child, condition)) return true;
        return false;
    }

    internal struct Particle
    {
        public Vector3 Position;
        public Vector3 Velocity;
        public float Age;
        public float Life;
        public float Size;
        public float Angle;
        public float Spin;
        public Color Color;
    }
}
