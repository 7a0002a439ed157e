using System.Numerics;

namespace Engine;

/// <summary>
/// Shows a mesh in the object's place. Objects that share a mesh and a picture are drawn together; those that stand
/// still cost nothing while nobody sees them.
/// </summary>
public sealed class Model : Component, ITransformWatcher
{
    // The lists of Visuals that hold this model, and its place there.
    internal ModelGroup? Group;
    internal int GroupIndex;
    internal StaticCell? Cell;
    /// <summary>The frame from which on the model counts as standing still.</summary>
    internal int StillFrom;
    private int patience = 60;
    private Action<bool>? seen;

    public Mesh? Mesh { get; set => Change(ref field, value); }

    /// <summary>A picture over the mesh, multiplied with its colours.</summary>
    public Sprite? Picture { get; set => Change(ref field, value); }

    /// <summary>Multiplied with the mesh's own colours. Below full opacity the model is drawn after all solid ones.</summary>
    public Color Color { get; set => Change(ref field, value); } = Color.White;

    /// <summary>Light that the model gives off, added to what falls on it.</summary>
    public Color Glow { get; set => Change(ref field, value); }

    /// <summary>A shine along the edges, in place of the sky's.</summary>
    public Color Rim { get; set => Change(ref field, value); }

    /// <summary>The line drawn round the model; none when it is clear.</summary>
    public Color Outline { get; set => Change(ref field, value); }

    /// <summary>The outline's width in units of the world.</summary>
    public float OutlineWidth { get; set => Change(ref field, value); } = 0.04f;

    public bool CastsShadow { get; set => Change(ref field, value); } = true;

    /// <summary>Other than 0 it places the model among sprites and the like: higher ones are drawn later.</summary>
    public int Order { get; set => Change(ref field, value); }

    /// <summary>
    /// In view of any camera at the end of the last frame. Kept up only while somebody listens to
    /// <see cref="SeenChanged"/>.
    /// </summary>
    public bool IsSeen { get; internal set; }

    /// <summary>Raised with true when the model comes into view of any camera, with false when it leaves the last one's.</summary>
    public event Action<bool>? SeenChanged
    {
        add
        {
            if (seen is null && IsRunning) World.Visuals.Watched.Add(this);
            seen += value;
            Rejoin();
        }
        remove
        {
            if (seen is null) return;
            seen -= value;
            if (seen is null) World.Visuals.Watched.Remove(this);
        }
    }

    /// <summary>Drawn in order with sprites and the like instead of all at once with the solid things.</summary>
    internal bool IsBlended => Color.A < 1 || Order != 0;

    /// <summary>Can be joined with its neighbours once it stands still.</summary>
    internal bool CanSettle => Glow.A == 0 && Rim.A == 0 && Outline.A == 0 && seen is null;

    /// <summary>Sets one of the colours that code knows by name: "_Color", "_EmissionColor", "_RimColor" and others.</summary>
    /// <returns>False for a name that a model doesn't have.</returns>
    public bool SetColor(string name, Color value)
    {
        switch (name)
        {
            case "_Color" or "_TintColor" or "_InnerColor": Color = value; return true;
            case "_EmissionColor": Glow = value; return true;
            case "_RimColor": Rim = value; return true;
            case "_OutlineColor": Outline = value; return true;
            default: return false;
        }
    }

    void ITransformWatcher.OnMoved()
    {
        // Joining costs more than it saves for what rests only between two walks.
        if (Cell is not null && patience < 10000) patience *= 4;
        StillFrom = World.Time.Frame + patience;
        if (Cell is not null) Rejoin();
    }

    /// <summary>The ball around the model in the world.</summary>
    internal void GetBounds(Mesh mesh, out Vector3 center, out float radius)
    {
        ref readonly var m = ref Transform.Matrix;
        center = Vector3.Transform(mesh.Center, m);
        var stretch = MathF.Max(
            m.M11 * m.M11 + m.M12 * m.M12 + m.M13 * m.M13,
            MathF.Max(m.M21 * m.M21 + m.M22 * m.M22 + m.M23 * m.M23, m.M31 * m.M31 + m.M32 * m.M32 + m.M33 * m.M33));
        radius = mesh.Radius * MathF.Sqrt(stretch);
    }

    internal void TellSeen(bool state)
    {
        if (IsSeen == state) return;
        IsSeen = state;
        try
        {
            seen?.Invoke(state);
        }
        catch (Exception failure)
        {
            World.Log.Exception(failure, this);
        }
    }

    protected override void OnEnable()
    {
        Transform.Watch(this);
        World.Visuals.Add(this);
        StillFrom = World.Time.Frame + patience;
        if (seen is not null) World.Visuals.Watched.Add(this);
    }

    protected override void OnDisable()
    {
        Transform.Unwatch(this);
        World.Visuals.Remove(this);
        if (seen is null) return;
        World.Visuals.Watched.Remove(this);
        TellSeen(false);
    }

    private void Change<T>(ref T setting, T value)
    {
        if (EqualityComparer<T>.Default.Equals(setting, value)) return;
        setting = value;
        Rejoin();
    }

    /// <summary>Takes the model to the list where it now belongs.</summary>
    private void Rejoin()
    {
        if (!IsRunning) return;
        World.Visuals.Remove(this);
        World.Visuals.Add(this);
        StillFrom = Math.Max(StillFrom, World.Time.Frame + patience);
    }
}
