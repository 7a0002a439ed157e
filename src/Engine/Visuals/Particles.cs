using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Throws out many small pictures or solids along the object's up axis. An effect may be a tree of these: play, stop and
/// the like reach all below the object as well.
/// </summary>
public sealed class Particles : FlatVisual
{
    private readonly List<Particle> living = [];
    private float age;
    private float due;
    private bool isEmitting;
    private bool isDone = true;

    /// <summary>Begins whenever the object is switched on.</summary>
    public bool PlaysOnEnable { get; set; } = true;

    public bool IsLooping { get; set; }

    /// <summary>The length of one pass in seconds.</summary>
    public float Duration { get; set; } = 1;

    /// <summary>Particles a second.</summary>
    public float Rate { get; set; } = 10;

    /// <summary>Particles at the beginning of each pass.</summary>
    public int Burst { get; set; }

    /// <summary>The shortest and the longest life of a particle, in seconds.</summary>
    public Vector2 Life { get; set; } = new(1);

    /// <summary>The lowest and the highest speed at the start.</summary>
    public Vector2 Speed { get; set; } = new(1);

    /// <summary>How far particles stray from the up axis, in degrees: 180 for all directions.</summary>
    public float Spread { get; set; } = 25;

    /// <summary>Half the size of the box in which they begin.</summary>
    public Vector3 Room { get; set; }

    /// <summary>What draws them along, in units a second squared.</summary>
    public Vector3 Pull { get; set; } = new(0, -2, 0);

    /// <summary>The share of its speed that a particle loses in a second.</summary>
    public float Drag { get; set; }

    /// <summary>The smallest and the largest size at the start.</summary>
    public Vector2 Size { get; set; } = new(0.2f);

    /// <summary>What becomes of the size in a particle's life.</summary>
    public float EndSize { get; set; } = 1;

    public Color StartColor { get; set; } = Color.White;

    /// <summary>Particles begin with any colour between this and <see cref="StartColor"/>.</summary>
    public Color? OtherColor { get; set; }

    /// <summary>Multiplied with the start colour toward the end of a particle's life.</summary>
    public Color EndColor { get; set; } = new(1, 1, 1, 0);

    /// <summary>Turned by this much at the start, in degrees.</summary>
    public Vector2 Angle { get; set; }

    /// <summary>Degrees a second.</summary>
    public Vector2 Spin { get; set; }

    /// <summary>Adds its light to what lies behind.</summary>
    public bool Glows { get; set; }

    /// <summary>Particles go along with the object; else each keeps its own way through the world.</summary>
    public bool IsLocal { get; set; }

    /// <summary>Each picture stands on its particle's place, not around it: the ground would cut dust off that rises from it.</summary>
    public bool Stands { get; set; }

    /// <summary>What each particle shows; a soft dot when there is none.</summary>
    public Sprite? Picture { get; set; }

    /// <summary>Columns and rows of a picture that holds several.</summary>
    public Vector2 Sheet { get; set; } = Vector2.One;

    /// <summary>Which part of the sheet is shown, 0 to 1, row by row from the upper left.</summary>
    public float SheetFrame { get; set; }

    /// <summary>Solids in place of pictures.</summary>
    public Mesh? Mesh { get; set; }

    /// <summary>More than these never live at once.</summary>
    public int Most { get; set; } = 500;

    public EffectEnd AtEnd { get; set; }

    /// <summary>Raised when the last particle is gone and no more will come.</summary>
    public Signal Ended { get; set; } = new();

    /// <summary>Particles are still coming, or some still live, here or below.</summary>
    public bool IsPlaying => Any(static one => one.isEmitting || one.living.Count > 0);

    public int Count => living.Count;

    internal ReadOnlySpan<Particle> Living => CollectionsMarshal.AsSpan(living);

    /// <summary>Begins anew; particles that still live stay.</summary>
    public void Play() => Any(static one =>
    {
        one.age = 0;
        one.due = one.Burst;
        one.isEmitting = true;
        one.isDone = false;
        return false;
    });

    /// <summary>No more particles come; those that live end in their time.</summary>
    public void Stop(bool clear = false)
    {
        Any(static one => one.isEmitting = false);
        if (clear) Clear();
    }

    /// <summary>Removes all particles at once. More come if it plays.</summary>
    public void Clear() => Any(static one =>
    {
        one.living.Clear();
        return false;
    });

    internal override (Vector3 Center, float Radius) Bounds
    {
        get
        {
            var radius = 0f;
            foreach (ref readonly var one in Living) radius = MathF.Max(radius, one.Position.LengthSquared());
            var center = Transform.Position;
            if (IsLocal) return (center, (MathF.Sqrt(radius) + Size.Y) * Transform.Scale.X);
            radius = 0;
            foreach (ref readonly var one in Living) radius = MathF.Max(radius, Vector3.DistanceSquared(one.Position, center));
            return (center, MathF.Sqrt(radius) + Size.Y);
        }
    }

    internal override void Run(float delta)
    {
        if (isDone) return;
        // As far in few long frames as in many short ones: on a slow machine a burst would else stay one dot.
        var kept = MathF.Exp(-Drag * delta);
        var way = Drag > 0 ? (1 - kept) / Drag : delta;
        foreach (ref var one in CollectionsMarshal.AsSpan(living))
        {
            one.Age += delta;
            one.Velocity += Pull * delta;
            one.Position += one.Velocity * way;
            one.Velocity *= kept;
            one.Angle += one.Spin * delta;
        }
        for (var i = living.Count - 1; i >= 0; i--)
        {
            if (living[i].Age < living[i].Life) continue;
            living[i] = living[^1];
            living.RemoveAt(living.Count - 1);
        }
        if (isEmitting) Emit(delta);
        if (isEmitting || living.Count > 0) return;
        isDone = true;
        Ended.Invoke();
        if (AtEnd == EffectEnd.SwitchOff) Object.IsActive = false;
        else if (AtEnd == EffectEnd.Destroy) Object.Destroy();
    }

    internal override void Write(QuadList quads, in Viewpoint view)
    {
        if (Mesh is not null) return;
        var picture = Picture ?? SoftDot.Sprite;
        var cell = Vector2.One / Sheet;
        var frame = (int)Math.Clamp(SheetFrame * Sheet.X * Sheet.Y + 0.001f, 0, Sheet.X * Sheet.Y - 1);
        var corner = new Vector2(frame % (int)Sheet.X, frame / (int)Sheet.X) * cell;
        var uv = new Vector4(corner, corner.X + cell.X, corner.Y + cell.Y);
        var height = (float)picture.Height / picture.Width * Sheet.X / Sheet.Y;
        foreach (ref readonly var one in Living)
        {
            GetLook(one, out var place, out var size, out var color);
            var (sin, cos) = MathF.SinCos(one.Angle * MathF.PI / 180);
            var right = (view.Right * cos + view.Up * sin) * (size / 2);
            var up = (view.Up * cos - view.Right * sin) * (size / 2 * height);
            if (Stands) place.Y += size / 2 * height;
            quads.Add(picture, place, right, up, uv, QuadList.Pack(color, Glows));
        }
    }

    /// <summary>How a particle looks at its age.</summary>
    internal void GetLook(in Particle one, out Vector3 place, out float size, out Color color)
    {
        var share = one.Age / one.Life;
        place = IsLocal ? Transform.ToWorld(one.Position) : one.Position;
        size = one.Size * float.Lerp(1, EndSize, share);
        if (IsLocal) size *= Transform.Scale.X;
        color = one.Color * Color.Lerp(Color.White, EndColor, share);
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

    private void Emit(float delta)
    {
        age += delta;
        due += Rate * delta;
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
            if (living.Count < Most) living.Add(Make());
    }

    private Particle Make()
    {
        var random = World.Random;
        var turn = random.NextSingle() * MathF.Tau;
        // Even over the cap of a ball, not crowded at its pole.
        var height = float.Lerp(1, MathF.Cos(Math.Clamp(Spread, 0, 180) * MathF.PI / 180), random.NextSingle());
        var width = MathF.Sqrt(MathF.Max(0, 1 - height * height));
        var direction = new Vector3(MathF.Cos(turn) * width, height, MathF.Sin(turn) * width);
        var place = (new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One) * Room;
        return new Particle
        {
            Position = IsLocal ? place : Transform.ToWorld(place),
            Velocity = (IsLocal ? direction : Vector3.Transform(direction, Transform.Rotation)) * Between(Speed),
            Life = MathF.Max(Between(Life), 0.01f),
            Size = Between(Size) * (IsLocal ? 1 : Transform.Scale.X),
            Angle = Between(Angle),
            Spin = Between(Spin),
            Color = OtherColor is { } other ? Color.Lerp(StartColor, other, random.NextSingle()) : StartColor,
        };
    }

    private float Between(Vector2 range) => float.Lerp(range.X, range.Y, World.Random.NextSingle());

    /// <summary>Asks this one and all below it, until one says yes.</summary>
    private bool Any(Func<Particles, bool> ask) => Any(Object, ask);

    private static bool Any(SceneObject at, Func<Particles, bool> ask)
    {
        foreach (var component in at.ComponentList)
            if (component is Particles one && ask(one)) return true;
        foreach (var child in at.ChildList)
            if (Any(child, ask)) return true;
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
