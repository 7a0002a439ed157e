namespace Client;

/// <summary>Shows whether the player and their partner have taught the dog a command.</summary>
public sealed class UIDogTrainOrderItem : Component
{
    public Text[] m_Text = [];

    public void SetTxt(int ownerIndex, string text)
    {
        if (ownerIndex >= 0 && ownerIndex < m_Text.Length) m_Text[ownerIndex].Value = text;
    }
}
