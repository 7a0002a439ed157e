namespace Client;

/// <summary>Shows whether one of the partners wants to adopt a dog, and which name they have chosen for it.</summary>
public sealed class UIConfirmDogItem : Component
{
    public PlayerItem m_PlayerItem;
    public Text m_StateTxt;
    public InputField m_InputField;

    public void SetPlayerItem(long uid) => m_PlayerItem.Show(uid);

    public void SetInputState(bool show) => m_InputField.Object.IsActive = show;

    public void SetStateTxtState(bool show) => m_StateTxt.Object.IsActive = show;

    public void SetStateTxt(string text) => m_StateTxt.Value = text;

    public string GetInputStringInfo() => m_InputField.Value;
}
