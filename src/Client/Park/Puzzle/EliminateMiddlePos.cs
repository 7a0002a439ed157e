namespace Client;

/// <summary>The row in the middle of the matching puzzle, to which players throw items.</summary>
public sealed class EliminateMiddlePos : SingletonOnce<EliminateMiddlePos>
{
    private static readonly Vector3 Nowhere = new(-999, -999, -999);

    public SceneObject[] m_PosTrans = [];

    public Vector3 GetMiddlePos(int placeIndex) =>
        placeIndex >= 0 && placeIndex < m_PosTrans.Length && m_PosTrans[placeIndex].IsAlive()
            ? m_PosTrans[placeIndex].Transform.Position : Nowhere;
}
