using System.Numerics;

namespace Engine;

/// <summary>
/// Draws a mesh at the position of its object. All models with the same mesh and picture are drawn together, which is faster.
/// </summary>
public sealed class Model : Component, ITransformWatcher
{
    // The group with which the model is drawn, and the model's index there.
    internal ModelGroup? Group;
    internal int GroupIndex;
    internal StaticCell? Cell;
    /// <summary>The frame from which the model counts as standing still, unless it moves before then.</summary>
    internal int StillFromFrame;
    private int patience = 60;
    private Action<bool>? seen;

    public Mesh? Mesh { get; set => ChangeSetting(ref field, value); }

    /// <summary>A picture on the surface of the mesh. Its colours are multiplied by the mesh's colours.</summary>
    public Sprite? Picture { get; set => ChangeSetting(ref field, value); }

    /// <summary>
    /// The colour by which the mesh's colours are multiplied. If it is transparent, the model is drawn after the solid ones.
    /// </summary>
    public Color Color { get; set => ChangeSetting(ref field, value); } = Color.White;

    /// <summary>The colour of light that the model emits itself, in addition to the light that it reflects.</summary>
    public Color Glow { get; set => ChangeSetting(ref field, value); }

    /// <summary>The colour of the light along the model's edges. If it is transparent, the sky's colour is used.</summary>
    public Color Rim { get; set => ChangeSetting(ref field, value); }

    /// <summary>The colour of a line around the model. If it is transparent, there is no line.</summary>
    public Color Outline { get; set => ChangeSetting(ref field, value); }

    /// <summary>The width of the outline, in units.</summary>
    public float OutlineWidth { get; set => ChangeSetting(ref field, value); } = 0.04f;

    public bool CastsShadow { get; set => ChangeSetting(ref field, value); } = true;

    /// <summary>The drawing order among sprites and other flat objects. If it is 0, an opaque model is drawn before all of them.</summary>
    public int Order { get; set => ChangeSetting(ref field, value); }

    /// <summary>
    /// Whether a camera saw the model at the end of the last frame. It is only updated while <see cref="InViewChanged"/> has subscribers.
    /// </summary>
    public bool IsInView { get; internal set; }

    /// <summary>Raised with true when the model comes into a camera's view, and with false when no camera sees it any more.</summary>
    public event Action<bool>? InViewChanged
    {
        add
        {
            if (seen is null && IsRunning) World.Visuals.Watched.Add(this);
            seen += value;
            MoveToMatchingGroup();
        }
        remove
        {
            if (seen is null) return;
            seen -= value;
            if (seen is null) World.Visuals.Watched.Remove(this);
        }
    }

    /// <summary>Whether the model is drawn together with sprites and other flat objects, instead of with the solid models.</summary>
    internal bool IsBlended => Color.A < 1 || Order != 0;

    /// <summary>Whether the model can be joined with its neighbours once it stands still. This makes drawing faster.</summary>
    internal bool CanBeJoined => Glow.A == 0 && Rim.A == 0 && Outline.A == 0 && seen is null;

    /// <summary>
    /// Sets one of the model's colours by its name, such as "_Color" or "_EmissionColor". Returns false if there is no colour with this
    /// name.
    /// </summary>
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
        // Wait longer before the model is joined with others again, because joining isn't worth the effort for a model that often moves.
        if (Cell is not null && patience < 10000) patience *= 4;
        StillFromFrame = World.Time.Frame + patience;
        if (Cell is not null) MoveToMatchingGroup();
    }

    /// <summary>Returns a sphere around the model, in world coordinates.</summary>
    internal void GetBounds(Mesh mesh, out Vector3 center, out float radius)
    {
        ref readonly var m = ref Transform.Matrix;
        center = Vector3.Transform(mesh.Center, m);
        var stretch = MathF.Max(
            m.M11 * m.M11 + m.M12 * m.M12 + m.M13 * m.M13,
            MathF.Max(m.M21 * m.M21 + m.M22 * m.M22 + m.M23 * m.M23, m.M31 * m.M31 + m.M32 * m.M32 + m.M33 * m.M33));
        radius = mesh.Radius * MathF.Sqrt(stretch);
    }

    internal void SetInView(bool isInView)
    {
        if (IsInView == isInView) return;
        IsInView = isInView;
        try
        {
            seen?.Invoke(isInView);
        }
        catch (Exception failure)
        {
            World.Log.Exception(failure, this);
        }
    }

    protected override void OnEnable()
    {
        Transform.AddWatcher(this);
        World.Visuals.Add(this);
        StillFromFrame = World.Time.Frame + patience;
        if (seen is not null) World.Visuals.Watched.Add(this);
    }

    protected override void OnDisable()
    {
        Transform.RemoveWatcher(this);
        World.Visuals.Remove(this);
        if (seen is null) return;
        World.Visuals.Watched.Remove(this);
        SetInView(false);
    }

    private void ChangeSetting<T>(ref T setting, T value)
    {
        if (EqualityComparer<T>.Default.Equals(setting, value)) return;
        setting = value;
        MoveToMatchingGroup();
    }

    /// <summary>Moves the model to the group that matches its new settings.</summary>
    private void MoveToMatchingGroup()
    {
        if (!IsRunning) return;
        World.Visuals.Remove(this);
        World.Visuals.Add(this);
        StillFromFrame = Math.Max(StillFromFrame, World.Time.Frame + patience);
    }
}
