/*
 * Plays rounds of BombCat on simulated clients and a server that share one TestPark, then checks
 * what the players see, hold and pay. A test joins its players, starts the game with Play, and
 * moves time forward with Run for a fixed span or RunUntil for a condition. Client state is read
 * through a player's Do, and changes to the running server go through Server.Invoke. Changes to
 * the card table come before Play, since they decide what is dealt. GetGameInfo reads one client's
 * view of the round, and the other helpers at the end build on it to find hands, seats and a
 * player holding a wanted card.
 */
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class BombCatTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so the rows of a theory do
    /// not share a park either, and Dispose ends it after the case.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Player_can_exchange_their_cards_once_before_the_first_turn()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        park.Run(0.5);
        // The ids are stored now, because the hand is compared with them after the exchange.
        var dealt = GetCards(anna).Select(card => card.Id).ToList();
        var gold = anna.Do(() => DataManager.Instance.goldCoin);

        anna.Press(GetScreen(anna).OnClickExchangeCard);
        park.Run(0.3);
        // This second request must change nothing. The gold shows it: one exchange costs 50, so
        // two would leave the player at gold - 100.
        anna.Do(GetScreen(anna).OnClickExchangeCard);
        park.Run(0.3);
        Assert.Equal(dealt.Count, GetCards(anna).Count);
        // Intersect yields the ids found in both hands. One card must survive the exchange, so in
        // a hand of five, four would have to be new.
        Assert.Single(dealt.Intersect(GetCards(anna).Select(card => card.Id)));
        Assert.Equal(gold - 50, anna.Do(() => DataManager.Instance.goldCoin));

        // CurrentPlayerUid is 0 until the first turn starts. Ben has not exchanged yet, so his
        // request can be refused only because he is too late, not because he used up his one
        // exchange.
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        ben.Do(GetScreen(ben).OnClickExchangeCard);
        park.Run(0.3);
        // The first turn has just started, so most of its time must be left.
        Assert.InRange(anna.World.FindAll<SubGameBombCatPlayerItem>().Single(seat => seat._TurnObj.IsActive)._TimerImg.Fill, 0.8f, 1);
        Assert.False(GetGameInfo(ben).Players[ben.Uid].IsRedealed);
    }

    /// <summary>
    /// Plays a whole round until it is settled, defusing a bomb whenever the player can, and then
    /// starts another one from the end window.
    /// </summary>
    [Fact]
    public void Player_who_draws_a_bomb_defuses_it_or_is_eliminated()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        // The limit of 1000 passes keeps a stuck round from looping forever. The phase check after
        // the loop then fails.
        for (var moves = 0; moves < 1000 && GetGameInfo(anna).Phase == Phase.Running; moves++)
        {
            park.Run(0.3);
            // Residents take turns too. During theirs neither player matches, and the pass just
            // lets 0.3 seconds go by.
            if (new[] { anna, ben }.FirstOrDefault(player => player.Uid == GetGameInfo(anna).CurrentPlayerUid) is not { } player) continue;
            // The bomb window may still be open from an earlier pass if the player could not
            // defuse it. Drawing is skipped then.
            if (player.Window is not SubGameBombCatBomb) DrawCard(player);
            // A player without a card to defuse the bomb can only wait for it to explode.
            if (player.Window is not SubGameBombCatBomb { button.IsInteractable: true }) continue;
            player.Press(((SubGameBombCatBomb)player.Window).OnClickDismantleBomb);
            park.RunUntil(() => player.Window is SubGameBombCatSetPosition);
            // Defusing takes two steps: the bomb has to be given a position before it leaves the
            // hand, which the assertion below checks.
            player.Press(((SubGameBombCatSetPosition)player.Window!).OnClickBottomBtn);
            park.Run(0.5);
            Assert.DoesNotContain(GetCards(player), card => card.Type == CardType.CtBomb);
        }
        Assert.Equal(Phase.Settle, GetGameInfo(anna).Phase);
        // Residents fill the seats that the two players leave free, so four ranks are expected.
        // Sorting makes the order of the dictionary irrelevant and reveals a missing or duplicate
        // rank.
        Assert.Equal([1, 2, 3, 4], GetGameInfo(anna).Players.Values.Select(player => player.Rank).Order());
        park.RunUntil(() => anna.Window is SubGameBombCatEndGift && ben.Window is SubGameBombCatEndGift);
        foreach (var player in new[] { anna, ben }) player.Press(((SubGameBombCatEndGift)player.Window!).OnClickAgain);
        park.Run(1);
        Assert.Equal(Phase.Running, GetGameInfo(ben).Phase);
    }

    /// <param name="isTimeUp">Whether the round ends because a bomb explodes, instead of because the last opponent leaves.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Bomb_window_closes_when_the_round_ends(bool isTimeUp)
    {
        // Use a deck that contains only bombs.
        park.Server.Tables.Get<TableBombCatCards>()!.Rows.Insert(0, new TableBombCatCards { ID = 4 });
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        // With the residents gone, two players remain, so a single explosion or departure ends the
        // round. ToList copies the residents first, so that removing them cannot disturb the
        // enumeration.
        park.Server.Invoke(() =>
        {
            foreach (var resident in park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Server.Resident>().ToList())
                park.Server.Get<Server.Scenes>().Leave(resident);
        });
        // Both clients must know about the turn, because either of them may turn out to be the
        // holder.
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0 && GetGameInfo(ben).CurrentPlayerUid != 0);
        var (holder, other) = GetGameInfo(anna).CurrentPlayerUid == anna.Uid ? (anna, ben) : (ben, anna);
        if (isTimeUp)
        {
            // Wait until just before the game draws a card for the idle player.
            park.Run(14);
            // The interruption is as long as the run that follows, so the automatic draw happens
            // while the holder is cut off, and the client has to catch up afterwards.
            holder.Connection!.Interrupt(12);
            park.Run(12);
        }
        else
        {
            holder.Press(GetScreen(holder).OnClickDrawCard);
            park.RunUntil(() => holder.Window is SubGameBombCatBomb);
            // The holder is in the middle of defusing when the opponent leaves, so the end of the
            // round has to clear whatever window that step has open.
            holder.Press(((SubGameBombCatBomb)holder.Window!).OnClickDismantleBomb);
            park.Run(0.3);
            other.Do(App.ForceQuitSubGame);
            park.RunUntil(() => holder.Window is null);
        }
        park.RunUntil(() => holder.Window is SubGameBombCatEndGift);
        // The window is kept in a variable so that the wait below can tell when it has been
        // replaced or closed. A bomb window that then takes its place would fail the last
        // assertion.
        var end = (SubGameBombCatEndGift)holder.Window!;
        holder.Press(end.OnClickAgain);
        park.RunUntil(() => holder.Window != end);
        Assert.Null(holder.Window);
    }

    /// <summary>The countdown starts again only after the card's effect has been shown.</summary>
    /// <param name="seconds">It must still be the player's turn this many seconds after they play the card.</param>
    [Theory]
    [InlineData(CardType.CtSee, "透视", 14.5)]
    [InlineData(CardType.CtDetect, "探测", 12)]
    public void Player_loses_no_time_while_the_effect_of_their_card_is_shown(CardType type, string name, double seconds)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        // The returned player is on turn and has no window open, so the card can be played at
        // once.
        var player = DrawUntilPlayerHasCard([type], anna, ben);
        var hand = GetCards(player).Count;
        player.Press(name);
        player.Press("出牌");
        // The hand shrinks once the play has reached this client, so the seconds are counted from
        // that moment.
        park.RunUntil(() => GetCards(player).Count < hand);
        park.Run(seconds);
        Assert.Null(player.Window);
        // If time ran out, the game would draw for the idle player: the hand would grow back from,
        // say, 4 to 5, or a bomb window would open. Both are ruled out here, as is a change of
        // turn.
        Assert.Equal((player.Uid, hand - 1), (GetGameInfo(player).CurrentPlayerUid, GetCards(player).Count));
    }

    [Fact]
    public void Only_the_player_who_searches_for_a_bomb_sees_where_it_is()
    {
        // Deal all detector cards, so that only bombs remain in the deck.
        park.Server.Tables.Get<TableBombCatCards>()!.Rows.Insert(0, new TableBombCatCards { ID = 4, Detect = 16 });
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        var searcher = DrawUntilPlayerHasCard([CardType.CtDetect], anna, ben);
        var other = searcher == anna ? ben : anna;
        // Both clients must mark the searcher's seat as the active one, and not the other seat.
        foreach (var player in new[] { anna, ben })
            Assert.Equal((true, false), (FindSeat(player, searcher)._TurnObj.IsActive, FindSeat(player, other)._TurnObj.IsActive));
        searcher.Press("探测");
        searcher.Press("出牌");
        // The text says that the bomb is the 1st card. That is certain here, because the deck
        // holds nothing but bombs.
        park.RunUntil(() => searcher.ReadTexts().Contains("炸弹牌在第1张"));
        Assert.DoesNotContain("炸弹牌在第1张", other.ReadTexts());
    }

    /// <summary>
    /// The second click comes 0.1 seconds after the first. With a delay of 0.15 the client cannot
    /// have the server's answer by then, while with no delay it may already have removed the card.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.15)]
    public void Double_click_plays_a_card_without_an_error_message(double delay)
    {
        var (anna, ben) = (park.Join("anna", delay: delay), park.Join("ben", delay: delay));
        park.Play(SubGameType.BombCat, anna, ben);
        var mover = DrawUntilPlayerHasCard([CardType.CtShuffle, CardType.CtDetect], anna, ben);
        // GetCards builds a new list, so this count stays as it was before the card is played.
        var hand = GetCards(mover);
        var chosen = hand.First(card => card.Type is CardType.CtShuffle or CardType.CtDetect).Id;
        // The card is found by its id, because the order of the displayed cards need not match the
        // order of the hand. CardData may be null on a card object, hence the null check.
        mover.Press(mover.World.FindAll<SubGameBombCatMainCard>().First(card => card.CardData?.Id == chosen).OnCliclSelect);
        mover.Press(GetScreen(mover).OnClickPlayCard);
        park.Run(0.1);
        mover.Do(GetScreen(mover).OnClickPlayCard);
        park.Run(0.4);
        // One card less means that the second click did not play another card.
        Assert.Equal(hand.Count - 1, GetCards(mover).Count);
        // The first message asks the player to select a card first. The second says that a card
        // cannot be played, and EndsWith matches it whatever text comes before.
        Assert.DoesNotContain(mover.World.FindAll<Text>(), text => text.Value == "请先选择想要出得牌" || text.Value.EndsWith("牌无法打出"));
    }

    [Fact]
    public void Player_can_draw_a_card_while_notices_about_other_cards_are_shown()
    {
        string[] pictures =
            [UIDef.SubGameBombCatSteering, UIDef.SubGameBombCatExchange, UIDef.SubGameBombCatRadar, UIDef.SubGameBombCatHand];
        var anna = park.Join("anna");
        park.Play(SubGameType.BombCat, anna);
        // Residents may move before anna, so this gives her up to 100 seconds to get her turn.
        for (var i = 0; i < 100 && GetGameInfo(anna).CurrentPlayerUid != anna.Uid; i++) park.Run(1);
        anna.Do(() => Array.ForEach(pictures, picture => UIManager.Instance.ShowSubPopWindow(picture)));
        anna.Press(GetScreen(anna).OnClickDrawCard);
        // All the notices must still exist after the click, which shows that the card was drawn
        // while they were on display.
        Assert.Equal(pictures.Length, anna.World.FindAll<SubGameBombCatNotice>().Count);
    }

    /// <summary>
    /// The clicked card is at index 2. Removing index 0 shifts it to index 1, whereas removing
    /// index 3 leaves it in place, so both a moving and a resting card are covered.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    public void Clicked_card_is_selected_when_another_card_disappears_during_the_click(int removedIndex)
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.BombCat, anna);
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        // Sorting by X makes the indexes count from left to right on the screen.
        var cards = anna.World.FindAll<SubGameBombCatMainCard>().OrderBy(card => card.Transform.Position.X).ToList();
        var expected = cards[2].CardData!.Id;
        anna.Hand.PressAndHold(cards[2].OnCliclSelect);
        // The update is built on a clone, so the client's current data stays unchanged until the
        // event delivers the new state.
        var left = GetGameInfo(anna).Clone();
        left.Players[anna.Uid].Cards.Remove(cards[removedIndex].CardData!.Id);
        // The update arrives while the mouse button is still down, between the press and the
        // release that completes the click.
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatDataUpdate, left));
        park.Run();
        anna.Hand.ReleaseMouseButton();
        // Ids are compared instead of card objects, because an update may show a different card in
        // the same object.
        Assert.Equal(expected, anna.World.FindAll<SubGameBombCatMainCard>().Single(card => card.IsSelect).CardData!.Id);
    }

    [Fact]
    public void Card_stays_selected_while_other_players_take_their_turns()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        var (mover, waiting) = GetGameInfo(anna).CurrentPlayerUid == anna.Uid ? (anna, ben) : (ben, anna);
        waiting.Press(waiting.World.FindAll<SubGameBombCatMainCard>().Last().OnCliclSelect);
        // The current info object is remembered so that the wait below can notice when this client
        // receives a newer one.
        var (card, before) = (FindSelectedCard().CardData!.Id, GetGameInfo(waiting));
        // Draw a card. If it is a resident's turn, this does nothing, and the resident moves instead.
        mover.Do(GetScreen(mover).OnClickDrawCard);
        park.RunUntil(() => GetGameInfo(waiting) != before);
        Assert.Equal(card, FindSelectedCard().CardData!.Id);
        park.Run(0.3);
        var hand = waiting.World.FindAll<SubGameBombCatMainCard>();
        // A selected card is drawn higher than the rest. Exactly one card may be raised, and it
        // must be the one chosen before the update.
        Assert.Equal(card, Assert.Single(hand, one => one._ChildTrans.Offset.Y > 0).CardData!.Id);

        // Searches again on every call, since an update may rebuild the hand. Single also fails if
        // no card or more than one is selected.
        SubGameBombCatMainCard FindSelectedCard() => waiting.World.FindAll<SubGameBombCatMainCard>().Single(card => card.IsSelect);
    }

    [Fact]
    public void Robbed_player_who_chooses_no_card_keeps_their_defuse_card()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        var robber = DrawUntilPlayerHasCard([CardType.CtRob], anna, ben);
        var robbed = robber == anna ? ben : anna;
        var hand = GetCards(robbed).Count;
        robber.Press("索取");
        robber.Press("出牌");
        robber.Press(FindSeat(robber, robbed).OnClickHead);
        // Nothing is pressed for the robbed player, so the hand shrinks only when the game picks a
        // card for them.
        park.RunUntil(() => GetCards(robbed).Count < hand);
        Assert.Contains(GetCards(robbed), card => card.Type == CardType.CtDefuse);
    }

    [Fact]
    public void Player_cannot_throw_a_gift_at_the_same_player_twice_in_a_row()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        var seat = FindSeat(anna, ben);
        for (var i = 0; i < 2; i++)
        {
            anna.Press(seat.OnClickGift);
            park.RunUntil(() => anna.Window is SubGameBombCatRunGift);
            park.Run(0.2);
            var gold = anna.Do(() => DataManager.Instance.goldCoin);
            anna.Press(((SubGameBombCatRunGift)anna.Window!).OnSendGiftClick);
            park.Run(0.5);
            // The first throw (i = 0) must cost gold, and the second must leave it unchanged. Gold
            // is read anew in each pass, after the window has opened.
            Assert.Equal(i == 0, anna.Do(() => DataManager.Instance.goldCoin) < gold);
        }
    }

    [Fact]
    public void Gifts_thrown_at_several_cats_fly_at_the_same_time()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        // Seats with an active gift button are those anna can throw at. With four seats and none
        // for herself, that makes the three cats counted below.
        var targets = anna.World.FindAll<SubGameBombCatPlayerItem>().FindAll(seat => seat._GiftBtnObj.IsActive);
        foreach (var seat in targets)
        {
            anna.Press(seat.OnClickGift);
            park.RunUntil(() => anna.Window is SubGameBombCatRunGift);
            anna.Press(((SubGameBombCatRunGift)anna.Window!).OnSendGiftClick);
            park.RunUntil(() => anna.Window is null);
        }
        park.Run(1.5);
        // Counted at a single moment on ben's client. If the gifts were shown one after another,
        // fewer than three would be visible.
        Assert.Equal(3, ben.World.FindAll<SubGameBombCatModel>().Count(cat => cat.eggs[0].IsActive));
    }

    [Fact]
    public void Special_gift_costs_the_displayed_price_every_time()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        // The second pass shows that a repeated gift costs the full price again.
        for (var i = 0; i < 2; i++)
        {
            anna.Press(GetScreen(anna).OnClickRunGift);
            park.RunUntil(() => anna.Window is SubGameBombCatSpecialGift);
            anna.Press(anna.World.FindAll<SubGamePlayerItem>().Single(row => row.Uid == ben.Uid));
            var gold = anna.Do(() => DataManager.Instance.goldCoin);
            anna.Press(((SubGameBombCatSpecialGift)anna.Window!).OnSendGiftClick);
            park.RunUntil(() => anna.Window is null);
            Assert.Equal(
                gold - (ulong)GetGameInfo(anna).Players[anna.Uid].SpecialGift.Price, anna.Do(() => DataManager.Instance.goldCoin));
        }
    }

    [Fact]
    public void Gift_recipient_is_preselected_when_only_one_friend_remains()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl"), park.Join("dora") };
        park.Play(SubGameType.BombCat, players);
        var anna = players[0];
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        // The four players take all the seats, so after carl and dora quit, ben is the only
        // possible recipient.
        foreach (var gone in players[2..]) gone.Do(App.ForceQuitSubGame);
        park.Run(1);
        var gold = anna.Do(() => DataManager.Instance.goldCoin);
        anna.Press(GetScreen(anna).OnClickRunGift);
        park.RunUntil(() => anna.Window is SubGameBombCatSpecialGift);
        anna.Press(((SubGameBombCatSpecialGift)anna.Window!).OnSendGiftClick);
        // No recipient was clicked, so falling gold shows that the gift was sent to a preselected
        // one.
        park.RunUntil(() => anna.Do(() => DataManager.Instance.goldCoin) < gold);
    }

    [Fact]
    public void Special_gift_appears_above_the_recipients_cat()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        park.Play(SubGameType.BombCat, players);
        var (anna, ben) = (players[0], players[1]);
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        anna.Press(GetScreen(anna).OnClickRunGift);
        park.RunUntil(() => anna.Window is SubGameBombCatSpecialGift);
        anna.Press(anna.World.FindAll<SubGamePlayerItem>().Single(row => row.Uid == ben.Uid));
        anna.Press(((SubGameBombCatSpecialGift)anna.Window!).OnSendGiftClick);
        // Every client is checked, including carl's, who neither sends nor receives the gift.
        foreach (var player in players)
        {
            // Assigned inside the wait below, so the sprite that ends the wait is the one whose
            // position is measured.
            SpriteInWorld? present = null;
            park.RunUntil(() =>
                (present = player.World.FindAll<SpriteInWorld>().FirstOrDefault(sprite => sprite.Object.Name == "Thing")) is not null);
            Assert.Equal(
                ben.Uid,
                player.World.FindAll<SubGameBombCatModel>().MinBy(
                    cat => Vector3.Distance(cat.Transform.Position, present!.Transform.Position))!.UId);
        }
    }

    [Fact]
    public void Player_can_still_choose_a_target_for_their_card_while_a_gift_is_thrown()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        // These cards need a target, so after the play button is pressed the mover still has to
        // click a seat.
        CardType[] aimed = [CardType.CtForce, CardType.CtForce2, CardType.CtExchange];
        var mover = DrawUntilPlayerHasCard(aimed, anna, ben);
        var other = mover == anna ? ben : anna;
        var chosen = GetCards(mover).First(card => aimed.Contains(card.Type)).Id;
        mover.Press(mover.World.FindAll<SubGameBombCatMainCard>().First(card => card.CardData?.Id == chosen).OnCliclSelect);
        mover.Press(GetScreen(mover).OnClickPlayCard);
        // The gift is thrown at the mover while they are choosing, so its arrival could interrupt
        // the choice.
        other.Press(FindSeat(other, mover).OnClickGift);
        park.RunUntil(() => other.Window is SubGameBombCatRunGift);
        other.Press(((SubGameBombCatRunGift)other.Window!).OnSendGiftClick);
        park.RunUntil(() => other.Window is null);
        mover.Press(FindSeat(mover, other).OnClickHead);
        // The chosen card on top of the discard pile shows that the click on the target still
        // completed the play.
        park.RunUntil(() => GetGameInfo(mover).DiscardLastCard?.Id == chosen);
        // A second click on the target must not open the gift window.
        mover.Do(FindSeat(mover, other).OnClickHead);
        Assert.Null(mover.Window);
    }

    [Fact]
    public void Spectator_sees_all_cats_but_cannot_throw_gifts()
    {
        var players = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        // All three share a room id, so when carl enters the lobby without having been passed to
        // Play, he comes in as a spectator of the running round.
        foreach (var player in players) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        var (anna, ben, carl) = (players[0], players[1], players[2]);
        park.Play(SubGameType.BombCat, anna, ben);
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.BombCat));
        // The manager is checked before Instance is used, because carl's client may still be
        // loading the game. The wait ends when his own data shows that a turn has begun.
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.BombCatInfoData
                                is { CurrentPlayerUid: not 0 }));
        var seats = carl.World.FindAll<SubGameBombCatPlayerItem>();
        Assert.Equal(4, seats.Count);
        Assert.DoesNotContain(seats, seat => seat._GiftBtnObj.IsActive);
        // Clicking a head must not open a gift window for a spectator either.
        carl.Do(seats[0].OnClickHead);
        park.Run(0.5);
        Assert.Null(carl.Window);
    }

    [Fact]
    public void All_clients_show_a_player_as_the_same_cat()
    {
        // Use a deck that contains only bombs.
        park.Server.Tables.Get<TableBombCatCards>()!.Rows.Insert(0, new TableBombCatCards { ID = 4 });
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.BombCat, anna, ben);
        AssertSameCats();
        // Without the residents the next round has two players instead of four, so the cats are
        // compared again with a different set of seats.
        park.Server.Invoke(() =>
        {
            foreach (var resident in park.Server.Find(anna.Uid)!.Scene!.Players.OfType<Server.Resident>().ToList())
                park.Server.Get<Server.Scenes>().Leave(resident);
        });
        park.RunUntil(() => GetGameInfo(anna).CurrentPlayerUid != 0);
        // Wait until the game has drawn a bomb for the idle player, and the bomb has exploded.
        park.Run(26);
        park.RunUntil(() => anna.Window is SubGameBombCatEndGift && ben.Window is SubGameBombCatEndGift);
        foreach (var player in new[] { anna, ben }) player.Press(((SubGameBombCatEndGift)player.Window!).OnClickAgain);
        park.Run(1);
        Assert.Equal(2, GetGameInfo(ben).Players.Count);
        AssertSameCats();

        void AssertSameCats()
        {
            // Compares the fur colour of each player's cat on both clients and requires both cats
            // to be visible.
            foreach (var uid in GetGameInfo(anna).Players.Keys)
            {
                var (seen, other) = (FindCat(anna, uid), FindCat(ben, uid));
                Assert.Equal(seen.fur.Color, other.fur.Color);
                Assert.True(seen.Object.IsActiveInTree && other.Object.IsActiveInTree);
            }
            // On their own screen, a player's cat stands at a Z below -2. Positions therefore
            // depend on the viewer, while colours must not.
            foreach (var player in new[] { anna, ben }) Assert.True(FindCat(player, player.Uid).Transform.Position.Z < -2);
        }

        static SubGameBombCatModel FindCat(ParkPlayer player, long uid) =>
            player.World.FindFirst<SubGameBombCatControl>()!.GetSubGameBombCatModel(uid)!;
    }

    /// <summary>Draws cards until the player whose turn it is has a card of one of these types. Returns that player.</summary>
    private ParkPlayer DrawUntilPlayerHasCard(CardType[] cardTypes, params ParkPlayer[] players)
    {
        for (var moves = 0; moves < 1000; moves++)
        {
            park.Run(0.3);
            foreach (var player in players)
            {
                // The round may end before the card turns up. Starting a new one lets the search
                // go on, and the wait keeps the old end window from being handled twice.
                if (player.Window is not SubGameBombCatEndGift end) continue;
                player.Press(end.OnClickAgain);
                park.RunUntil(() => player.Window != end);
            }
            // Each player is compared with the turn in their own client's data. A player with an
            // open window, such as a bomb, is passed over until it closes.
            if (players.FirstOrDefault(player => player.Uid == GetGameInfo(player).CurrentPlayerUid) is not { Window: null } mover)
                continue;
            // Checked before drawing, so a card from the starting hand counts, and the player is
            // returned with their turn still unused.
            if (GetCards(mover).Any(card => cardTypes.Contains(card.Type))) return mover;
            DrawCard(mover);
        }
        throw new TimeoutException("Nobody has drawn such a card.");
    }

    /// <summary>
    /// Needs a player who is on turn and has no window open. Callers can look at the player's
    /// Window as soon as this returns.
    /// </summary>
    private void DrawCard(ParkPlayer player)
    {
        player.Press(GetScreen(player).OnClickDrawCard);
        // Wait, because a drawn bomb is shown after a short delay.
        park.Run(0.5);
    }

    /// <summary>
    /// Returns the seat object in the viewer's world, so the same player has a different one on
    /// each client. Empty seats have no PlayerData and do not match.
    /// </summary>
    private static SubGameBombCatPlayerItem FindSeat(ParkPlayer viewer, ParkPlayer seatedPlayer) =>
        viewer.World.FindAll<SubGameBombCatPlayerItem>().Single(seat => seat.PlayerData?.Uid == seatedPlayer.Uid);

    /// <summary>
    /// Looks the screen up on each call, so callers need not keep one that a new round may replace.
    /// </summary>
    private static SubGameMainUIBombCat GetScreen(ParkPlayer player) => player.World.FindAll<SubGameMainUIBombCat>().Single();

    /// <summary>
    /// Needs a current BombCat game on that client and throws without one. Clients receive updates
    /// separately, so two players' data may differ for a moment.
    /// </summary>
    private static DefProto.SCBombCatInfoPush GetGameInfo(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()!.BombCatInfoData!);

    /// <summary>
    /// Works only for someone who takes part in the round, because a spectator has no entry in
    /// Players.
    /// </summary>
    private static List<Card> GetCards(ParkPlayer player) => [.. GetGameInfo(player).Players[player.Uid].Cards.Values];
}
