/*
 * Fills the list by copying a hidden template row once for each prize in the config, in the
 * config's order, under the template's parent.
 */
using CardProbabilityConfig = DefProto.Scratch.Types.CardProbabilityConfig;

namespace Client;

/// <summary>The list of possible prizes for one class of scratch ticket.</summary>
public sealed class UIRankScratchTicketsProbabilityItem : Component
{
    public UIRankScratchTicketsProbabilityInfoItem ItemTemplate;

    public void SetData(CardProbabilityConfig config)
    {
        var template = ItemTemplate.Object;
        template.IsActive = false;
        foreach (var prize in config.CardProbability)
        {
            var copy = template.CopyTo(template.Parent);
            // The template stays hidden, so each copy has to be made visible.
            copy.IsActive = true;
            copy.Get<UIRankScratchTicketsProbabilityInfoItem>()!.SetData(prize.Level, prize.Coins, prize.Probability);
        }
    }
}
