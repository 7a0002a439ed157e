namespace Client;

/// <summary>The row of places in the middle of the puzzle's hall, to which players throw items.</summary>
public sealed class EliminateMiddlePos : SingletonOnce<EliminateMiddlePos>
{
    private static readonly Vector3 Nowhere = new(-999, -999, -999);

    public SceneObject[] m_PosTrans = [];

    public Vector3 GetMiddlePos(int index) =>
        index >= 0 && index < m_PosTrans.Length && m_PosTrans[index].IsAlive() ? m_PosTrans[index].Transform.Position : Nowhere;
}
