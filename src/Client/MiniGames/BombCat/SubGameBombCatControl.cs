/*
 * Shows the state of the round on the 3D table. The start event seats the players and clears the
 * pile, and then runs the same update as every later message: deck, arrows, cats, flying cards and
 * the pile. Card plays go through ShowPlayedCard, while thrown gifts come in through ThrowBomb and
 * ThrowEgg. _CatTransArray and _SubGameBombCatModelList share their indexes, so a place and its
 * cat are always found by the same number.
 */
using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>The table in Bomb Cat, with the cats, the deck and the pile of played cards.</summary>
public sealed class SubGameBombCatControl : Component
{
    private const string Cards = "Assets/Art_MiniGame/Content/BombCat/Prefabs/Card3D/";
    private const string Bomb = "Assets/Art_MiniGame/Content/BombCat/Effects/Bomb.prefab";
    private const string Egg = "Assets/Art_MiniGame/Content/BombCat/Effects/Egg.prefab";
    private const float CardThickness = 0.02f;
    private const float FlightTime = 0.2f;
    private const float DrawTime = 0.4f;
    private const int ThrowDelay = 200;
    private const int ShuffleTime = 2000;

    /// <summary>The six seats at the table, each with a cat. The first seat is nearest to the camera.</summary>
    public SceneObject[] _CatTransArray = [];
    public SceneObject _DrawCardTrans;
    public SceneObject _ResidueCardTrans;
    public SceneObject _OutCardTrans;

    /// <summary>Two rings of arrows around the table, one for each direction of play.</summary>
    public SceneObject[] _DirectionObjArray = [];
    public SceneObject _ShuffleObj;
    public SubGameBombCatCard _CardAnimation;
    public SubGameBombCatCameraControl _CameraControl;

    /// <summary>Speed of the arrows around the table, in degrees per second.</summary>
    private const float RingSpeed = 20;

    private readonly List<SubGameBombCatModel> _SubGameBombCatModelList = [];
    /// <summary>
    /// The cards on the pile, oldest first. Each object is named after its card's id, which
    /// CreateCard uses to recognise duplicates.
    /// </summary>
    private readonly List<SceneObject> _DiscardLastCardList = [];
    /// <summary>
    /// The places' poses as they were laid out. They have to be kept, because a new round moves the
    /// places from seat to seat.
    /// </summary>
    private (Vector3 Position, Quaternion Rotation)[] seats = [];

    private static SubGameBombCat? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>();

    /// <summary>
    /// Cats without a player have the UId 0, so a search for 0 must find nothing instead of an
    /// unused cat.
    /// </summary>
    public SubGameBombCatModel? GetSubGameBombCatModel(long uid) => _SubGameBombCatModelList.Find(cat => cat.UId == uid && uid != 0);

    protected override void OnCreate()
    {
        _SubGameBombCatModelList.AddRange(_CatTransArray.Select(place => place.GetBelow<SubGameBombCatModel>(inactiveToo: true)!));
        _CardAnimation.Object.IsActive = _ShuffleObj.IsActive = false;
        seats = [.. _CatTransArray.Select(place => (place.Transform.LocalPosition, place.Transform.LocalRotation))];
        foreach (var place in _CatTransArray) place.IsActive = false;
    }

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.SubGameBombCatStart, SubGameBombCatStart);
        EventDispatcher.Instance.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatDataUpdate, SubGameBombCatDataUpdate);
        // The first message may have arrived before this component was listening, so set up the
        // table now. Without a state this does nothing.
        SubGameBombCatStart();
    }

    protected override void OnFrame()
    {
        foreach (var ring in _DirectionObjArray) ring.Transform.LocalRotation *= Angle.YawToRotation(RingSpeed * World.Time.Delta);
    }

    private void SubGameBombCatStart()
    {
        if (Game is not { BombCatInfoData: { } push } game) return;
        _CameraControl.SetGiftPos(false);
        foreach (var card in _DiscardLastCardList) card.Destroy();
        _DiscardLastCardList.Clear();
        foreach (var place in _CatTransArray) place.IsActive = false;
        // Players may get different cats in the new round, so clear the old assignment first.
        foreach (var cat in _SubGameBombCatModelList) cat.SetData(0);
        // Numbers of the places in use, for example 0, 2 and 4 for three players.
        var shown = game.ShowPlayerIndex();
        foreach (var (seat, player) in shown.Zip(game.PlayerList))
        {
            // Choose the cat by the player's number, so that all clients show the same cat for a player.
            var place = shown[player.Number];
            (_CatTransArray[place].Transform.LocalPosition, _CatTransArray[place].Transform.LocalRotation) = seats[seat];
            _CatTransArray[place].IsActive = true;
            var cat = _SubGameBombCatModelList[place];
            cat.SetData(player.Uid);
            cat.SetEggEffect(false);
            cat.SetDefaultMaterial();
            cat.PlayIdelAnim();
        }
        SubGameBombCatDataUpdate(push);
    }

    private void SubGameBombCatDataUpdate(SCBombCatInfoPush push)
    {
        _ResidueCardTrans.IsActive = push.DrawDeckCount > 0;
        // The deck's height follows the number of cards: 30 cards give a scale of 0.6.
        _ResidueCardTrans.Transform.LocalScale = new Vector3(1, push.DrawDeckCount * CardThickness, 1);
        _DirectionObjArray[0].IsActive = push.RotationDirection;
        _DirectionObjArray[1].IsActive = !push.RotationDirection;
        foreach (var cat in _SubGameBombCatModelList)
        {
            // Skip cats that have no player in this message.
            if (push.Players.GetValueOrDefault(cat.UId) is not { } player) continue;
            var isLost = player.Result == Result.Rlose;
            cat.SetSitMaterial(cat.UId != push.CurrentPlayerUid);
            if (push.Action?.ActionPlayerUid == cat.UId) cat.DefuseBombAnimation(_DrawCardTrans.Transform.Position);
            cat.SetBombAnimation(!isLost && player.Cards.Values.Any(card => card.Type == CardType.CtBomb), isLost);
            // This comes after SetSitMaterial, so that the look of a lost player is the last one
            // set.
            if (isLost) cat.SetDieSitMaterial();
            if (player.Result == Result.Rwin) cat.PlayIdelAnim();
        }
        if (push.Draw is { } draw) FlyCard(_DrawCardTrans.Transform.Position, draw.DrawPlayerUid);
        // Draws and robberies share the single _CardAnimation, so a flight that starts here
        // replaces one that is still under way.
        if (push.RobChoose is { } rob) FlyCard(GetPawPosition(rob.BeRobedPlayerUid), rob.RobPlayerUid);
        if (push.Play is { } play) ShowPlayedCard(push, play);
        else if (push.DiscardLastCard is { } lying) CreateCard(lying, 0);
    }

    private Vector3 GetPawPosition(long playerUid) =>
        GetSubGameBombCatModel(playerUid)?.HandTrans.Transform.Position ?? _DrawCardTrans.Transform.Position;

    /// <summary>Shows cards that fly from the deck to a player, one after the other.</summary>
    public void DealCards(long receiverUid, int count, float secondsPerCard)
    {
        for (var i = 0; i < count; i++)
            this.RunAfter((int)(i * secondsPerCard * 1000), () => FlyCard(_DrawCardTrans.Transform.Position, receiverUid, secondsPerCard));
    }

    /// <summary>Shows one cat throwing a bomb at another.</summary>
    /// <param name="explosionDelay">Milliseconds until the bomb explodes.</param>
    public void ThrowBomb(long throwerUid, SubGameBombCatModel targetCat, int explosionDelay)
    {
        if (GetSubGameBombCatModel(throwerUid) is not { } cat || cat == targetCat) return;
        var flight = SubGameBombCatBombEffect.GetFlightTime(cat.HandTrans.Transform.Position, targetCat.Transform.Position + Vector3.UnitY);
        // Count back from the explosion. For a delay of 2000 ms and a distance of 5 units, the
        // flight takes 1000 ms and the bomb is held for 200 ms, so the throw starts after 800 ms.
        // The distance must be measured to the same raised point that SetTargetTrans aims at.
        this.RunAfter(explosionDelay - ThrowDelay - (int)(flight * 1000), () => Throw(cat, targetCat));
    }

    public void ThrowEgg(long throwerUid, SubGameBombCatModel targetCat, int flightTime)
    {
        // Nobody throws at themselves, and a thrower without a cat is ignored. The egg is loaded
        // last, so that none is left over in these cases.
        if (GetSubGameBombCatModel(throwerUid) is not { } cat || cat == targetCat
            || ResourceManager.Instance.LoadSceneObject(Egg) is not { } egg)
            return;
        cat.PlayThrowAnim();
        // The egg destroys itself on arrival, and the thrower returns to its idle pose after the
        // same time.
        egg.Get<SubGameBombCatCard>()!.Fly(
            cat.HandTrans.Transform.Position, targetCat.Transform.Position + 1.4f * Vector3.UnitY, flightTime / 1000f, egg.Destroy);
        this.RunAfter(flightTime, cat.PlayIdelAnim);
    }

    private void FlyCard(Vector3 from, long uid, float flightTime = DrawTime)
    {
        if (GetSubGameBombCatModel(uid) is null) return;
        SoundManager.Instance.PlayEffectMusic("Assets/Art_MiniGame/Content/BombCat/Sound/PlayingCards.mp3");
        _CardAnimation.Object.IsActive = true;
        _CardAnimation.Fly(from, GetPawPosition(uid), flightTime, () => _CardAnimation.Object.IsActive = false);
    }

    private void ShowPlayedCard(SCBombCatInfoPush push, SCBombCatInfoPush.Types.OperationPlay play)
    {
        // Either cat may be null, for example when the card has no target and its uid is 0.
        var (player, target) = (GetSubGameBombCatModel(play.PlayPlayerUid), GetSubGameBombCatModel(play.TargetPlayerUid));
        switch (Game!.GetCardType(play.CardId))
        {
            // If one of the cats is missing, no bomb is thrown, but the card still goes to the
            // pile below.
            case CardType.CtForce or CardType.CtForce2 when player is not null && target is not null:
                Throw(player, target);
                break;
            // One card or none can't be shuffled visibly, so the effect is left out.
            case CardType.CtShuffle when push.DrawDeckCount > 1:
                _ShuffleObj.IsActive = true;
                this.RunAfter(ShuffleTime, () => _ShuffleObj.IsActive = false);
                break;
            case CardType.CtSkip:
                player?.PlayRunAnim();
                break;
            case CardType.CtKnock:
                UIManager.Instance.ShowSubPopWindow(UIDef.SubGameBombCatHand);
                // Two cards reach the pile here: first the CtKnock card from its player, then the
                // discarded card from the target's paw. The return skips the shared call below,
                // which would let the discarded card fly from the wrong player.
                CreateCard(new Card { Id = play.CardId, Type = CardType.CtKnock }, play.PlayPlayerUid);
                this.RunAfter(ThrowDelay, () => CreateCard(push.DiscardLastCard, play.TargetPlayerUid));
                return;
        }
        CreateCard(push.DiscardLastCard, play.PlayPlayerUid);
    }

    /// <summary>Shows one cat throwing a bomb at another.</summary>
    private void Throw(SubGameBombCatModel thrower, SubGameBombCatModel target)
    {
        if (ResourceManager.Instance.LoadSceneObject(Bomb) is not { } bomb) return;
        // The bomb hangs on the paw during the throwing animation and is released after
        // ThrowDelay.
        bomb.SetParent(thrower.HandTrans);
        bomb.Transform.LocalScale = new Vector3(0.5f);
        thrower.PlayThrowAnim();
        this.RunAfter(ThrowDelay, () =>
        {
            // Detach before aiming, because SetTargetTrans takes the bomb's current position as
            // the start of its flight.
            bomb.SetParent(null, keepPlace: true);
            bomb.Get<SubGameBombCatBombEffect>()?.SetTargetTrans(target.Transform.Position);
            thrower.PlayIdelAnim();
        });
    }

    /// <summary>Adds a card to the pile of played cards.</summary>
    /// <param name="uid">The player whose card it was, or 0 to show the card on the pile at once.</param>
    private void CreateCard(Card? card, long uid)
    {
        if (card is null) return;
        var name = card.Id.ToString();
        // Messages can name the same last card again, so a card that is already on the pile isn't
        // added twice.
        if (_DiscardLastCardList.Exists(lying => lying.Name == name)) return;
        if (TableManager.Instance.GetBombCatCardInfoByID((int)card.Type)?.TemplateName is not { } template
            || ResourceManager.Instance.LoadSceneObject(Cards + template + ".prefab") is not { } cardObject) return;
        cardObject.Name = name;
        cardObject.SetParent(_OutCardTrans);
        _DiscardLastCardList.Add(cardObject);
        // The new card is already counted, so the first one lies 0.01 above the base and the third
        // 0.03 if none has been removed. This keeps newer cards on top.
        var position = _OutCardTrans.Transform.Position + new Vector3(0, _DiscardLastCardList.Count * CardThickness / 2, 0);
        cardObject.Get<SubGameBombCatCard>()?.Fly(uid == 0 ? position : GetPawPosition(uid), position, FlightTime, RemoveCoveredCards);
    }

    /// <summary>Removes the cards that are covered by a newer card on the pile.</summary>
    private void RemoveCoveredCards()
    {
        // Find the newest card that has landed. If A and B have landed and C is still flying, A is
        // removed and B stays visible until C arrives.
        var last = _DiscardLastCardList.FindLastIndex(card => card.Get<SubGameBombCatCard>() is { IsMoving: false });
        for (var i = 0; i < last; i++) _DiscardLastCardList[i].Destroy();
        // With no landed card the index is -1, and with 0 nothing lies below it, so the list stays
        // as it is.
        if (last > 0) _DiscardLastCardList.RemoveRange(0, last);
    }
}
