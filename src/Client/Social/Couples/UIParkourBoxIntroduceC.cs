namespace Client;

/// <summary>A section of the explanation.</summary>
public sealed class UIParkourBoxIntroduceC : Component
{
    public Text m_IntroduceTitileTxt;
    public Text m_introduceTxt;

    public void SetData(IntroduceCData data) =>
        (m_IntroduceTitileTxt.Value, m_introduceTxt.Value) = (data.IntroduceTitileInfo, data.IntroduceInfo);

    public sealed record IntroduceCData(string IntroduceTitileInfo, string IntroduceInfo);
}
