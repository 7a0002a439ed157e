using DefProto;

namespace Client;

/// <summary>What each kind of ticket may bring, and how often.</summary>
public sealed class UIRankScratchTicketsProbability : UISubPopWindow
{
    /// <summary>For grade C, B and A.</summary>
    public UIRankScratchTicketsProbabilityItem[] _probabilityItemArray = [];

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (arg is not SCGameScratchCardsInfo info) return;
        for (var i = 0; i < _probabilityItemArray.Length; i++)
            if (info.CardProbabilityConfigs.TryGetValue(i + 1, out var config)) _probabilityItemArray[i].SetData(config);
    }

    public void OnClickClose() => Close();
}
