namespace Client;

/// <summary>A level number in the lobby of a game with several levels.</summary>
public sealed class UIFormTeamNum : Component
{
    private const int Most = 999;

    public Text m_NumTxt;
    public SceneObject m_CurrentImageObj;

    public void SetNum(int level, int currentLevel)
    {
        m_NumTxt.Value = level < 0 ? "" : $"{Math.Min(level, Most)}";
        SetCurrentBgState(currentLevel >= level);
    }

    public void SetCurrentBgState(bool isShow) => m_CurrentImageObj.IsActive = isShow;
}
