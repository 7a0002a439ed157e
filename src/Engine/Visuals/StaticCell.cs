using System.Numerics;

namespace Engine;

/// <summary>
/// A square area of the world, with the models that stand still in it. The renderer joins them into one mesh, which is faster to draw.
/// </summary>
internal sealed class StaticCell(StaticCell.Place place)
{
    public Place Key => place;

    public List<Model> Models { get; } = [];

    /// <summary>Increases each time a model is added or removed.</summary>
    public int Version { get; private set; }

    public Vector3 Center { get; private set; }

    public float Radius { get; private set; }

    /// <summary>Whether any model with a special material, such as ground or water, has been added.</summary>
    public bool HasSpecialMaterial { get; private set; }

    /// <summary>The joined mesh, which the renderer creates.</summary>
    public IDisposable? Drawn { get; set; }

    public void Add(Model model)
    {
        model.Cell = this;
        Models.Add(model);
        HasSpecialMaterial |= model.Mesh!.HasSpecialMaterial;
        Version++;
    }

    public void Remove(Model model)
    {
        model.Cell = null;
        Models.Remove(model);
        Version++;
    }

    public void UpdateBounds()
    {
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        foreach (var model in Models)
        {
            model.GetBounds(model.Mesh!, out var center, out var radius);
            min = Vector3.Min(min, center - new Vector3(radius));
            max = Vector3.Max(max, center + new Vector3(radius));
        }
        Center = (min + max) / 2;
        Radius = Vector3.Distance(Center, max);
    }

    public readonly record struct Place(int X, int Z, float Size, Layer Layer, Sprite? Picture, bool CastsShadow);
}
