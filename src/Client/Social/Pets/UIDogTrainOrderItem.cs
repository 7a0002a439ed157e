namespace Client;

/// <summary>Who has taught a command: the player, then the partner.</summary>
public sealed class UIDogTrainOrderItem : Component
{
    public Text[] m_Text = [];

    public void SetTxt(int index, string text)
    {
        if (index >= 0 && index < m_Text.Length) m_Text[index].Value = text;
    }
}
