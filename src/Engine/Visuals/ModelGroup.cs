/*
 * Stores each model's list index in the model itself, so that removal needs no search.
 */
namespace Engine;

/// <summary>All models with the same mesh and picture. They are drawn together.</summary>
internal sealed class ModelGroup(Mesh mesh, Sprite? picture)
{
    public Mesh Mesh => mesh;

    public Sprite? Picture => picture;

    public List<Model> Models { get; } = [];

    public void Add(Model model)
    {
        model.Group = this;
        model.GroupIndex = Models.Count;
        Models.Add(model);
    }

    /// <summary>
    /// The model must be in this group, or another one would be overwritten.
    /// </summary>
    public void Remove(Model model)
    {
        var last = Models[^1];
        // Fill the gap with the last model: removing index 1 of 4 moves index 3 there, so order
        // isn't kept.
        Models[model.GroupIndex] = last;
        last.GroupIndex = model.GroupIndex;
        Models.RemoveAt(Models.Count - 1);
        model.Group = null;
    }
}
