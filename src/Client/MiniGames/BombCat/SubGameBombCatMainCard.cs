using Card = DefProto.BombCat.Types.Card;

namespace Client;

/// <summary>One of the player's own cards in Bomb Cat. It rises when it's selected.</summary>
public sealed class SubGameBombCatMainCard : Component
{
    private const float _MovePosY = 70;
    private const float RiseTime = 0.12f;
    private const float ComeTime = 0.25f;
    private const float FlightTime = 0.8f;

    public UIRect _ChildTrans;
    public Image _CardImage;
    public Text nameText;
    public SubGameMainUIBombCat _SubGameMainUIBombCat;

    private float comes;
    private float height;
    private Vector2? from;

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

    /// <summary>Narrows the card's name, so that the next card doesn't cover it.</summary>
    /// <param name="coveredWidth">Width that the next card covers.</param>
    public void NarrowName(float coveredWidth)
    {
        var nameRect = nameText.Get<UIRect>()!;
        var reduction = coveredWidth + 2 * nameRect.Offset.X;
        nameRect.Size -= new Vector2(reduction, 0);
        nameRect.Offset -= new Vector2(reduction / 2, 0);
    }

    public void OnCliclSelect()
    {
        IsSelect = !IsSelect;
        _SubGameMainUIBombCat.ChangeSelectCard(IsSelect ? CardData!.Id : 0);
    }

    /// <summary>Selects the card if it has the given ID. Otherwise, deselects it.</summary>
    public void ResetCardPos(long cardId) => IsSelect = CardData?.Id == cardId;

    /// <summary>Shows the card coming into the player's hand.</summary>
    /// <param name="delay">Seconds until the animation starts.</param>
    /// <param name="from">The screen position where the card starts. If this is null, the card doesn't move, but grows to its full
    /// size.</param>
    public void PlayExchangeAnimation(float delay, Vector2? from = null)
    {
        (comes, this.from) = (-delay, from);
        _ChildTrans.Transform.LocalScale = default;
    }

    protected override void OnFrame()
    {
        height = Maths.MoveTowards(height, IsSelect ? _MovePosY : 0, _MovePosY / RiseTime * World.Time.Delta);
        var place = new Vector2(0, height);
        var duration = from is null ? ComeTime : FlightTime;
        if (comes < duration)
        {
            comes += World.Time.Delta;
            var share = Math.Clamp(comes / duration, 0, 1);
            _ChildTrans.Transform.LocalScale = new Vector3(share);
            if (from is { } start) place += Get<UIRect>()!.FromSurface(start) * (1 - share);
        }
        if (place != _ChildTrans.Offset) _ChildTrans.Offset = place;
    }
}
