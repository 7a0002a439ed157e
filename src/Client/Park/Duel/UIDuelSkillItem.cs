namespace Client;

/// <summary>One of the skills that a duellist can choose.</summary>
public sealed class UIDuelSkillItem : Component
{
    public int SkillID;
    public Image Icon;
    public Text CostText;
    public Text DescText;
    public Color normalCostColor = new(0.88f, 0.54f, 0.12f);
    public Color notEnoughCostColor = new(0.89f, 0.29f, 0.36f);

    private int cost;

    public Toggle Toggle => Get<Toggle>()!;

    public void Setup()
    {
        if (TableManager.Instance.GetDuelSkillByID(SkillID) is not { } row) return;
        Util.LoadAndSetImageSprite(Icon, row.Icon);
        CostText.Value = $"X{row.ConsumeCoin}";
        DescText.Value = row.Describe ?? "";
        cost = row.ConsumeCoin;
    }

    /// <summary>Tells by the price's colour whether there are coins enough.</summary>
    public void UpdateState() => CostText.Color = DuelDataManager.Instance.SelfCoin < cost ? notEnoughCostColor : normalCostColor;
}
