namespace Client;

/// <summary>A card for a command that the dog can learn. A locked command shows which level of friendship it needs.</summary>
public sealed class UIDogTrainItem : Component
{
    private static readonly Color Locked = new(0.5f, 0.5f, 0.5f);

    public UIDogTrainOrderItem m_UIDogOrderItem;
    public SceneObject m_TrainOrderObj;
    public SceneObject m_ConditionObj;
    public Image m_BtnImage;

    /// <summary>The command's id in the table of commands.</summary>
    public int ConfigID;

    private Color? rawColor;

    public void SetContionState(bool locked)
    {
        rawColor ??= m_BtnImage.Color;
        m_ConditionObj.IsActive = locked;
        m_TrainOrderObj.IsActive = !locked;
        m_BtnImage.Color = locked ? Locked : rawColor.Value;
    }

    public void SetOrderInfo(int ownerIndex, string text) => m_UIDogOrderItem.SetTxt(ownerIndex, text);
}
