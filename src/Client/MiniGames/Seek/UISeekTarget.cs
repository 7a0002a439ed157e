using Target = DefProto.FindSomething.Types.Stage.Types.Target;

namespace Client;

/// <summary>A kind of item that players must find now, and how many of them are still missing.</summary>
public sealed class UISeekTarget : Component
{
    public Text m_NameTxt;
    public Text m_NumText;

    public void SetData(Target target)
    {
        if (TableManager.Instance.GetFindSomethingKeyWordsByID(target.KeyId) is { } row) m_NameTxt.Value = row.KeyWords ?? "";
        m_NumText.Value = Math.Max(target.Count - target.Finish, 0).ToString();
    }
}
