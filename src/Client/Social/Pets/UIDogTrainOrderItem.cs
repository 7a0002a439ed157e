namespace Client;

/// <summary>Shows whether the player and their partner have taught the dog a command.</summary>
public sealed class UIDogTrainOrderItem : Component
{
    public Text[] m_Text = [];

    public void SetTxt(int index, string text)
    {
        if (index >= 0 && index < m_Text.Length) m_Text[index].Value = text;
    }
}
