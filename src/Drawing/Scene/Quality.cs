namespace Drawing;

/// <summary>What a picture may cost, from 0 for machines without a graphics card to 5.</summary>
/// <param name="ShadowSize">The side of the shadow map; 0 for none.</param>
/// <param name="ShadowEvery">Frames that share one shadow map.</param>
/// <param name="Softness">See <see cref="SceneShader.Lit"/>.</param>
internal readonly record struct Quality(int ShadowSize, int ShadowEvery, int Softness)
{
    public static Quality At(int level) => level switch
    {
        <= 0 => new Quality(1024, 4, 1),
        1 => new Quality(1024, 2, 1),
        2 => new Quality(2048, 1, 1),
        _ => new Quality(4096, 1, 2),
    };
}
