using Card = DefProto.BombCat.Types.Card;

namespace Client;

/// <summary>One of the player's own cards. It rises when it is chosen.</summary>
public sealed class SubGameBombCatMainCard : Component
{
    private const float _MovePosY = 70;
    private const float RiseTime = 0.12f;
    private const float ComeTime = 0.25f;

    public UIRect _ChildTrans;
    public Image _CardImage;
    public Text nameText;
    public SubGameMainUIBombCat _SubGameMainUIBombCat;

    private float comes;

    public bool IsSelect { get; private set; }

    [NotASetting]
    public Card? CardData { get; private set; }

    public void SetCardData(Card card)
    {
        CardData = card;
        if (TableManager.Instance.GetBombCatCardInfoByID((int)card.Type) is not { } row) return;
        Util.LoadAndSetImageSprite(_CardImage, row.Icon);
        nameText.Value = row.Name ?? "";
    }

    public void OnCliclSelect()
    {
        IsSelect = !IsSelect;
        _SubGameMainUIBombCat.ChangeSelectCard(IsSelect ? CardData!.Id : 0);
    }

    /// <summary>Puts the card back, unless it is this one.</summary>
    public void ResetCardPos(long cardId)
    {
        if (CardData?.Id != cardId) IsSelect = false;
    }

    /// <summary>Comes out of nothing after a moment.</summary>
    public void PlayExchangeAnimation(float delay) => comes = -delay;

    protected override void OnFrame()
    {
        var height = Maths.MoveTowards(_ChildTrans.Offset.Y, IsSelect ? _MovePosY : 0, _MovePosY / RiseTime * World.Time.Delta);
        if (height != _ChildTrans.Offset.Y) _ChildTrans.Offset = new Vector2(0, height);
        if (comes >= ComeTime) return;
        comes += World.Time.Delta;
        _ChildTrans.Transform.LocalScale = new Vector3(Math.Clamp(comes / ComeTime, 0, 1));
    }
}
