namespace Client;

/// <summary>A skill that the player can choose in a duel, with its price in coins.</summary>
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

    /// <summary>Shows the price in a different colour if the player doesn't have enough coins.</summary>
    public void UpdateState() => CostText.Color = DuelDataManager.Instance.SelfCoin < cost ? notEnoughCostColor : normalCostColor;
}
