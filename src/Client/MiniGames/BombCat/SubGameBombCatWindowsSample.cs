/*
 * Opens the Bomb Cat windows in the gallery, each with the argument it expects, if any. Each
 * method goes through Open, which sets portrait mode and loads the tables first, because the card
 * windows look up names and icons there.
 */
using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;

namespace Gallery;

public sealed class SubGameBombCatWindowsSample : Sample
{
    public void ShowDrawnBomb() =>
        Open(
            UIDef.SubGameBombCatBomb,
            new Google.Protobuf.Collections.MapField<long, Card> { [1] = new() { Id = 1, Type = CardType.CtDefuse } });

    public void ShowPlacesForBomb() => Open(UIDef.SubGameBombCatSetCardPosition);

    public void ShowNextCards() =>
        Open(
            UIDef.SubGameBombCatShowCard,
            new Card[] { new() { Type = CardType.CtSee }, new() { Type = CardType.CtBomb }, new() { Type = CardType.CtSkip } });

    public void Throw() => Open(UIDef.SubGameBombCatRunGift);

    public void End() => Open(UIDef.SubGameBombCatEndGift, SubGameMainUIBombCatSample.Table());

    public void Places()
    {
        // The ranking window takes no argument and reads its players from the current game, so the
        // returned value isn't passed on.
        SubGameMainUIBombCatSample.Table();
        Open(UIDef.SubGameBombCatEndSpectator);
    }

    private static void Open(string path, object? arg = null)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(path, args: arg);
    }
}
