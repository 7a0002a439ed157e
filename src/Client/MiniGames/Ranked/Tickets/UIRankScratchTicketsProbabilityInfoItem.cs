namespace Client;

/// <summary>A possible prize of a scratch ticket, and how likely it is.</summary>
public sealed class UIRankScratchTicketsProbabilityInfoItem : Component
{
    private const double Least = 0.01;

    public Text _titleTxt;
    public Text _coinsTxt;
    public Text _probalityTxt;

    /// <param name="probability">The chance of winning this prize, as a percentage.</param>
    public void SetData(int prizeLevel, int coins, float probability)
    {
        _titleTxt.Value = $"{prizeLevel}";
        _coinsTxt.Value = $"{coins}";
        _probalityTxt.Value = $"{Math.Max(Math.Round(probability, 2), Least):0.00}%";
    }
}
