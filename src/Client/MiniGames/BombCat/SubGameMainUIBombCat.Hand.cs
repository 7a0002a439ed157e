using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>Shows the player's own cards in Bomb Cat, and lets the player use them.</summary>
public sealed partial class SubGameMainUIBombCat
{
    private const float WideStep = 174;
    private const float HandWidth = 870;
    private const float WideHandWidth = 1080;
    private const float ExchangeTime = 2;
    private const float DealTime = 0.2f;
    private const float DrawTime = 0.3f;
    private const double ClickTime = 0.8;

    /// <summary>
    /// How long clicks are ignored after a card has been played, in milliseconds, because they may belong to a double click.
    /// </summary>
    private const int DoubleClickTime = 300;

    public SubGameBombCatMainCard _CardTemplate;
    public Text _DesTxt;

    private readonly List<SubGameBombCatMainCard> _CardList = [];

    /// <summary>The players on whom the selected card can be used.</summary>
    private List<SubGameBombCatPlayerItem> aims = [];
    private double targetingEndTime = double.NegativeInfinity;
    private bool isPlaying;

    /// <summary>
    /// Whether the player has only just stopped choosing a target. If so, a late click on a portrait doesn't open the gift window.
    /// </summary>
    internal bool WasChoosingTarget => World.Time.RealNow - targetingEndTime < ClickTime;

    /// <summary>The IDs of the player's cards, in the order in which they are shown.</summary>
    private readonly List<long> _SelfCardsList = [];

    /// <summary>Selects a card and shows its description. If the ID is 0, deselects all cards.</summary>
    public void ChangeSelectCard(long cardId)
    {
        OfferTargetsForCard(null);
        foreach (var card in _CardList) card.ResetCardPos(cardId);
        var row = cardId == 0 ? null : TableManager.Instance.GetBombCatCardInfoByID((int)(Game?.GetCardType(cardId) ?? CardType.CtIdle));
        _DesTxt.Object.Parent!.IsActive = row is not null;
        _DesTxt.Value = row is null ? "" : $"{row.Name}：{row.Des}";
    }

    public void OnClickPlayCard()
    {
        if (isPlaying) return;
        if (_CardList.Find(card => card.IsSelect)?.CardData is not { } chosen)
        {
            Util.ShowFlyText("请先选择想要出得牌");
            return;
        }
        var type = chosen.Type;
        if (mustGiveCard
            || type is not (CardType.CtRob or CardType.CtForce or CardType.CtForce2 or CardType.CtExchange or CardType.CtKnock))
        {
            Play(chosen.Id, type);
            return;
        }
        var living = _CurrentPlayerItemList.FindAll(seat => seat.PlayerData is { Result: Result.Rplaying });
        if (living.Count == 2 && type is CardType.CtRob or CardType.CtKnock)
        {
            living.Find(seat => seat.PlayerData!.Uid != OwnUid)?.UseCardOnPlayer(chosen.Id, type);
            return;
        }
        OfferTargetsForCard(chosen);
    }

    /// <summary>Plays a card, or gives it to the player who has asked for one.</summary>
    internal void Play(long cardId, CardType type, long targetUid = 0)
    {
        if (isPlaying) return;
        isPlaying = true;
        if (mustGiveCard) GameService.Instance.CSBombCatRobChoose(cardId, _ => IgnoreDoubleClick(), OnRefused);
        else GameService.Instance.CSBombCatPlay(cardId, targetUid, _ => IgnoreDoubleClick(), OnRefused);

        void IgnoreDoubleClick() => this.RunAfter(DoubleClickTime, () => isPlaying = false);
        void OnRefused(string code, string reason)
        {
            isPlaying = false;
            SubGameBombCat.ShowCardRefusedMessage(type);
        }
    }

    /// <summary>Lets the player choose on whom to use a card.</summary>
    /// <param name="card">The card, or null to stop choosing.</param>
    private void OfferTargetsForCard(Card? card)
    {
        if (aims.Count > 0) targetingEndTime = World.Time.RealNow;
        foreach (var seat in aims) seat.StopOfferingAsTarget();
        // Players can choose themselves only for cards that decide whose turn comes next.
        aims = card is null ? [] : _CurrentPlayerItemList.FindAll(
            seat =>
                seat.PlayerData is { Result: Result.Rplaying } player
                    && (player.Uid != OwnUid || card.Type is CardType.CtForce or CardType.CtForce2));
        foreach (var seat in aims) seat.SetCardId(card!.Id, card.Type);
        _MaskObj.IsActive = aims.Count > 0;
    }

    private void UpdateOwnCards(SCBombCatInfoPush push, DefProto.BombCat.Types.Player? ownPlayer)
    {
        var cards = ownPlayer is { Result: not Result.Rlose } ? ownPlayer.Cards : [];
        var selectedId = _CardList.Find(card => card.IsSelect)?.CardData?.Id ?? 0;
        var isAiming = aims.Count > 0;
        var isFirst = _SelfCardsList.Count == 0;
        var previousCount = _SelfCardsList.Count;
        _SelfCardsList.AddRange(
            cards.Values.Where(card => !_SelfCardsList.Contains(card.Id))
                .OrderBy(card => isFirst && card.Type != CardType.CtDefuse)
                .Select(card => card.Id)
                .ToList());
        var newCardCount = _SelfCardsList.Count - previousCount;
        _SelfCardsList.RemoveAll(id => !cards.ContainsKey(id));
        UpdateCardObjects();
        var step = MathF.Min(WideStep, (World.Surface.IsWide ? WideHandWidth : HandWidth) / Math.Max(_SelfCardsList.Count - 1, 1));
        for (var i = 0; i < _CardList.Count; i++)
        {
            var card = _CardList[i];
            card.SetCardData(cards[_SelfCardsList[i]]);
            card.Get<UIRect>()!.Offset = new Vector2((i - (_SelfCardsList.Count - 1) / 2f) * step, 0);
            card.NarrowName(i < _SelfCardsList.Count - 1 ? WideStep - step : 0);
        }
        // Keep the selected card when the player's other cards change.
        ChangeSelectCard(_SelfCardsList.Contains(selectedId) ? selectedId : 0);
        var holdsBomb = cards.Values.Any(card => card.Type == CardType.CtBomb);
        if (isAiming && playButton.IsActive && !holdsBomb && cards.TryGetValue(selectedId, out var selectedCard))
            OfferTargetsForCard(selectedCard);
        if (newCardCount > 0) AnimateNewCards(push, newCardCount);
    }

    /// <summary>
    /// Creates and removes card objects to match the player's cards. Existing cards keep their object, so that a click can't hit the wrong
    /// card.
    /// </summary>
    private void UpdateCardObjects()
    {
        var previousCards = _CardList.ToList();
        _CardList.Clear();
        foreach (var id in _SelfCardsList)
        {
            var card = previousCards.Find(card => card.CardData?.Id == id)
                ?? _CardTemplate.Object.CopyTo(_CardTemplate.Object.Parent).Get<SubGameBombCatMainCard>()!;
            card.Object.IsActive = true;
            card.Object.ChildIndex = int.MaxValue;
            _CardList.Add(card);
        }
        foreach (var card in previousCards.Except(_CardList)) card.Object.Destroy();
    }

    /// <summary>Shows new cards coming from the deck, or from the player with whom the cards were exchanged.</summary>
    private void AnimateNewCards(SCBombCatInfoPush push, int newCardCount)
    {
        var played = push.Play is { } play ? Game!.GetCardType(play.CardId) : CardType.CtIdle;
        if (played == CardType.CtExchange)
        {
            var partner = push.Play!.PlayPlayerUid == OwnUid ? push.Play.TargetPlayerUid : push.Play.PlayPlayerUid;
            var seat = _CurrentPlayerItemList.Find(seat => seat.PlayerData?.Uid == partner)?.Get<UIRect>()!.ToSurface(default);
            foreach (var card in _CardList) card.PlayExchangeAnimation(ExchangeTime, seat);
        }
        else if (newCardCount == 1)
        {
            _CardList[^1].PlayExchangeAnimation(played == CardType.CtDrawLast ? 2 * DrawTime : DrawTime);
        }
        else
        {
            foreach (var (index, card) in _CardList.Index()) card.PlayExchangeAnimation((index + 1) * DealTime);
            World.FindFirst<SubGameBombCatControl>()?.DealCards(OwnUid, _CardList.Count, DealTime);
        }
    }
}
