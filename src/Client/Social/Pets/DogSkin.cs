using System.Numerics;

namespace Client;

/// <summary>Gives each dog its own look: the shape of its body, the marks on its coat, and open or closed eyes.</summary>
public sealed class DogSkin : Component
{
    private const float MostWeight = 100;
    private const float ClosedFrom = 60;
    private const int Columns = 4;

    // How much larger the body, the head and the ears can get, as a share of their size.
    private const float Roundness = 0.16f;
    private const float HeadGrowth = 0.1f;
    private const float EarGrowth = 0.3f;

    public Face face;
    public SceneObject body;
    public SceneObject head;
    public SceneObject earL;
    public SceneObject earR;

    /// <summary>The marks for the coat. Their numbers start at 1.</summary>
    public SceneObject[] marks = [];

    private readonly float[] weights = new float[4];
    private readonly int[] shown = new int[3];

    /// <summary>The number of shapes, which are closed eyes, a round body, a large head and long ears.</summary>
    public int ShapeCount => weights.Length;

    public float GetShapeWeight(int shapeIndex) => weights[shapeIndex];

    /// <param name="weight">How strongly the shape changes the dog, from 0 to 100.</param>
    public void SetShapeWeight(int shapeIndex, float weight)
    {
        weights[shapeIndex] = weight;
        var share = weight / MostWeight;
        switch (shapeIndex)
        {
            case 0: face.IsAsleep = weight >= ClosedFrom; break;
            case 1: body.Transform.LocalScale = new Vector3(1 + share * Roundness, 1 + share * Roundness, 1); break;
            case 2: head.Transform.LocalScale = new Vector3(1 + share * HeadGrowth); break;
            default:
                earL.Transform.LocalScale = new Vector3(-1, 1 + share * EarGrowth, 1);
                earR.Transform.LocalScale = new Vector3(1, 1 + share * EarGrowth, 1);
                break;
        }
    }

    /// <summary>Sets the mark that is shown in one layer of the coat.</summary>
    /// <param name="layerName">The layer, from "_Info1" to "_Info3".</param>
    /// <param name="sheetPosition">The mark's position on the sheet of marks: Z is the column, and W is the row.</param>
    public void SetCoatMark(string layerName, Vector4 sheetPosition)
    {
        var layer = int.Parse(layerName.AsSpan("_Info".Length)) - 1;
        shown[layer] = (int)sheetPosition.W * Columns + (int)sheetPosition.Z;
        for (var i = 0; i < marks.Length; i++) marks[i].IsActive = shown.Contains(i + 1);
    }
}
