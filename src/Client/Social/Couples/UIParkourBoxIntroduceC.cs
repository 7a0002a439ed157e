namespace Client;

/// <summary>A section in the explanation of lucky bags, with a title and a text.</summary>
public sealed class UIParkourBoxIntroduceC : Component
{
    public Text m_IntroduceTitileTxt;
    public Text m_introduceTxt;

    public void SetData(IntroduceCData data) =>
        (m_IntroduceTitileTxt.Value, m_introduceTxt.Value) = (data.IntroduceTitileInfo, data.IntroduceInfo);

    public sealed record IntroduceCData(string IntroduceTitileInfo, string IntroduceInfo);
}
