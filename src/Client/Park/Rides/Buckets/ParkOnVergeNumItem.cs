namespace Client;

/// <summary>The numbered button for one of the holes in a barrel, into which players insert swords.</summary>
public sealed class ParkOnVergeNumItem : Component
{
    public Text m_NumTxt;
    public Image m_BtnImg;

    private Action<int>? m_OnClickAction;
    private int m_Hole;
    private bool m_IsSelect;

    public void SetData(int holeIndex, Action<int> onClick)
    {
        (m_Hole, m_OnClickAction) = (holeIndex, onClick);
        m_NumTxt.Value = (holeIndex + 1).ToString();
    }

    /// <summary>Disables the button, because there is already a sword in the hole.</summary>
    public void MarkHoleAsUsed()
    {
        m_IsSelect = true;
        m_BtnImg.Style = "button-gray";
    }

    public void OnClick()
    {
        if (!m_IsSelect) m_OnClickAction?.Invoke(m_Hole);
    }
}
