using DefProto;

namespace Client;

/// <summary>Shows the possible prizes for each class of scratch ticket, and how likely they are.</summary>
public sealed class UIRankScratchTicketsProbability : UISubPopWindow<SCGameScratchCardsInfo>
{
    /// <summary>The lists of prizes for tickets of class C, B and A.</summary>
    public UIRankScratchTicketsProbabilityItem[] _probabilityItemArray = [];

    protected override void OnOpened(SCGameScratchCardsInfo? arg)
    {
        if (arg is not { } info) return;
        for (var i = 0; i < _probabilityItemArray.Length; i++)
            if (info.CardProbabilityConfigs.TryGetValue(i + 1, out var config)) _probabilityItemArray[i].SetData(config);
    }

    public void OnClickClose() => Close();
}
