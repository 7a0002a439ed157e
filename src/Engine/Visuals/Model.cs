using System.Numerics;

namespace Engine;

/// <summary>Shows a mesh where its object stands.</summary>
public sealed class Model : Component, ITransformWatcher
{
    private bool isMoved;

    public Mesh? Mesh
    {
        get;
        set
        {
            field = value;
            if (IsRunning) ((ITransformWatcher)this).OnMoved();
        }
    }

    /// <summary>Multiplies the mesh's own colours.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>Added to what the light makes of the model.</summary>
    public Color Glow { get; set; } = Color.Clear;

    /// <summary>The line drawn round the model; none when it is clear.</summary>
    public Color Outline { get; set; } = Color.Clear;

    public float OutlineWidth { get; set; } = 0.04f;

    public bool CastsShadow { get; set; } = true;

    /// <summary>Raised when the model comes into a camera's view, and when it has left all of them.</summary>
    public event Action<bool>? SeenChanged;

    /// <summary>In view of a camera in the frame that was drawn last.</summary>
    [NotASetting]
    public bool IsSeen
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            SeenChanged?.Invoke(value);
        }
    }

    internal int Index { get; set; }

    void ITransformWatcher.OnMoved()
    {
        if (isMoved) return;
        isMoved = true;
        World.Visuals.Move(this);
    }

    internal void TakeMove()
    {
        isMoved = false;
        ref readonly var matrix = ref Transform.Matrix;
        if (Mesh is not { } mesh)
        {
            World.Visuals.SetSphere(Index, new Vector4(matrix.Translation, 0));
            return;
        }
        var middle = Vector3.Transform((mesh.Min + mesh.Max) / 2, matrix);
        var scale = Transform.Scale;
        var radius = (mesh.Max - mesh.Min).Length() / 2 * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z));
        World.Visuals.SetSphere(Index, new Vector4(middle, radius));
    }

    protected override void OnEnable()
    {
        Transform.Watch(this);
        isMoved = true;
        World.Visuals.Add(this);
    }

    protected override void OnDisable()
    {
        Transform.Unwatch(this);
        World.Visuals.Remove(this);
        IsSeen = false;
    }
}
