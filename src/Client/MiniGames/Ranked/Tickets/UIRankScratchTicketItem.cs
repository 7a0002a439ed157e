using CardRecord = DefProto.Scratch.Types.CardRecord;

namespace Client;

/// <summary>A row in the list of recent scratch ticket prizes. It shows the winning pair and the amount.</summary>
public sealed class UIRankScratchTicketItem : Component
{
    private static readonly ulong[] Bands = [10000, 30000, 50000];

    public Text _infoTxt;

    /// <summary>Decorations for prizes of different sizes, the smallest first.</summary>
    public SceneObject[] Gos = [];

    public void SetData(CardRecord record)
    {
        var band = Bands.Count(least => record.Coins >= least);
        for (var i = 0; i < Gos.Length; i++) Gos[i].IsActive = i == band;
        var amount = record.Coins is >= 300 and <= 5000 ? Util.GetColorStr($"{record.Coins}", "FFC73B") : $"{record.Coins}";
        _infoTxt.Value = $"{GetSafeName(0)}和{GetSafeName(1)}刮开{RankRewards.GetTicketName(record.CardType)}，获得{amount}礼物币";

        // Replace "<". Otherwise, players could use tags in their names to change the colours of the list.
        string GetSafeName(int index) => (record.PlayerName.ElementAtOrDefault(index) ?? "").Replace('<', '＜');
    }
}
