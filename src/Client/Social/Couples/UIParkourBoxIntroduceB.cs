namespace Client;

/// <summary>An explanation of lucky bags that has several sections.</summary>
public sealed class UIParkourBoxIntroduceB : Component
{
    public UIParkourBoxIntroduceC[] m_IntroduceArray;

    public void SetData(IntroduceBData data)
    {
        foreach (var (section, text) in m_IntroduceArray.Zip(data.IntroduceDataList)) section.SetData(text);
    }

    public sealed record IntroduceBData(List<UIParkourBoxIntroduceC.IntroduceCData> IntroduceDataList);
}
