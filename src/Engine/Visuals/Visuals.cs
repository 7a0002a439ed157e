using System.Numerics;

namespace Engine;

/// <summary>What can be seen in one world, ready to be walked quickly: most of a park is out of view most of the time.</summary>
public sealed class Visuals
{
    private readonly List<Model> moved = [];
    private Model[] models = new Model[256];
    private Vector4[] spheres = new Vector4[256];

    public int Count { get; private set; }

    /// <summary>All models that are shown.</summary>
    public ReadOnlySpan<Model> Models => models.AsSpan(0, Count);

    /// <summary>The ball around each model: its middle and, last, its radius.</summary>
    public ReadOnlySpan<Vector4> Spheres
    {
        get
        {
            foreach (var model in moved) model.TakeMove();
            moved.Clear();
            return spheres.AsSpan(0, Count);
        }
    }

    /// <summary>The active cameras, in the order in which they draw.</summary>
    public List<Camera> Cameras { get; } = [];

    public List<Particles> Particles { get; } = [];

    /// <summary>The scene's light; the last one that was switched on.</summary>
    public List<Sun> Suns { get; } = [];

    /// <summary>Draws one camera at once; none without a window.</summary>
    public Action<Camera>? Drawer { get; set; }

    /// <summary>The camera that shows the world; none when no scene has one.</summary>
    public Camera? Main => Cameras.Find(static camera => camera.IsMain);

    internal void Add(Model model)
    {
        if (Count == models.Length)
        {
            Array.Resize(ref models, Count * 2);
            Array.Resize(ref spheres, Count * 2);
        }
        model.Index = Count;
        models[Count++] = model;
        Move(model);
    }

    internal void Remove(Model model)
    {
        moved.Remove(model);
        var last = models[--Count];
        models[model.Index] = last;
        spheres[model.Index] = spheres[Count];
        last.Index = model.Index;
        models[Count] = null!;
    }

    internal void Move(Model model) => moved.Add(model);

    internal void SetSphere(int index, Vector4 sphere) => spheres[index] = sphere;
}
