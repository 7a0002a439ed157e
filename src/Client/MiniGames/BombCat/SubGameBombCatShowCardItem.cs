namespace Client;

/// <summary>One of the next cards in the deck, which a player of Bomb Cat may look at.</summary>
public sealed class SubGameBombCatShowCardItem : Component
{
    public Image _CardImage;
    public Text _TitileTxt;
    public Text _NameTxt;

    public void SetData(DefProto.BombCat.Types.CardType cardType, string title)
    {
        if (TableManager.Instance.GetBombCatCardInfoByID((int)cardType) is not { } row) return;
        Util.LoadAndSetImageSprite(_CardImage, row.Icon);
        _NameTxt.Value = row.Name ?? "";
        _TitileTxt.Value = title;
    }
}
