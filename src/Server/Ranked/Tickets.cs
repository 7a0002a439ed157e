/*
 * Stores the scratch tickets of each pair, lets the pair scratch them in its lobby, and pays the
 * prizes. A ticket must first be opened with OpenTicket, which remembers it for the lobby, because
 * the scratching requests are refused for any other ticket. SaveScratchedCell then saves each
 * finished cell, and the last one removes the ticket and leads to PayPrize. The prize is drawn
 * when AddTickets prints a ticket, and from then on exists only in its cells. Big prizes also
 * enter a list of winners that the whole park shares.
 */
using System.Runtime.CompilerServices;
using DefProto;
using Tables;
using Card = DefProto.Scratch.Types.Card;

namespace Server;

/// <summary>
/// The scratch tickets that pairs win when they reach a grade. Both players can scratch them, and everyone in the lobby can watch.
/// </summary>
public sealed class Tickets(ParkServer server) : Feature(server)
{
    private const string WinnersKey = "ticket winners";
    /// <summary>
    /// Limits both the saved list and the size of a page that GetWinners returns.
    /// </summary>
    private const int MaxWinners = 60;
    private const int InitialWinnerCount = 12;

    /// <summary>
    /// Answers every failed lookup in the same way, whether the lobby, the pair, the ticket or the
    /// cell is missing.
    /// </summary>
    private static readonly Refusal NoTicket = new("OBE-8320", "there is no such ticket");

    /// <summary>The ticket that is being scratched in each lobby.</summary>
    private readonly ConditionalWeakTable<Lobby, Card> openTickets = [];

    /// <summary>The smallest prize that appears in the list of winners, in coins.</summary>
    private int MinListedPrize => Math.Max(Server.Tables.Get<TableQualifying_Config>()?.Rows.FirstOrDefault()?.RecordMinThreshold ?? 0, 1);

    /// <summary>
    /// Each row is one possible result for a ticket type, and its Count is its weight in the draw.
    /// Rows with 0 coins are losing tickets.
    /// </summary>
    private List<TableQualifying_ScratchCard> Odds => Server.Tables.Get<TableQualifying_ScratchCard>()?.Rows ?? [];

    [Route("game.scratch.cardsInfo")]
    public SCGameScratchCardsInfo GetPrizeProbabilities(Player player, CSGameScratchCardsInfo request)
    {
        var info = new SCGameScratchCardsInfo();
        foreach (var kind in Odds.GroupBy(row => row.CardType))
        {
            // Includes the losing rows, so the percentages of the prizes can add up to less than
            // 100. With counts of 10 for a prize and 90 for no prize, the prize shows 10. The
            // total is a float, because dividing integers would give 0.
            var all = (float)kind.Sum(row => row.Count);
            var config = info.CardProbabilityConfigs[kind.Key] = new Scratch.Types.CardProbabilityConfig { Type = kind.Key };
            foreach (var row in kind.Where(row => row.Coins > 0).OrderBy(row => row.Bouns))
                config.CardProbability.Add(
                    new Scratch.Types.CardProbabilityConfig.Types.CardProbability
                    {
                        Level = row.Bouns,
                        Coins = row.Coins,
                        Probability = row.Count / all * 100
                    });
        }
        return info;
    }

    [Route("game.scratch.cardsBag")]
    public Answer<SCGameScratchCardsBag> ShowTicketsToLobby(Player player, CSGameScratchCardsBag request)
    {
        if (FindReadyRankedLobby(player) is not { } lobby || Server.Get<Ranked>().GetOrAddPair(lobby) is not { } pair) return NoTicket;
        PushTickets(lobby, LoadTickets(pair), request.IsOpen, request.IsClose);
        return new SCGameScratchCardsBag();
    }

    [Route("game.scratch.card")]
    public Answer<SCGameScratchCard> OpenTicket(Player player, CSGameScratchCard request)
    {
        if (FindReadyRankedLobby(player) is not { } lobby || Server.Get<Ranked>().GetOrAddPair(lobby) is not { } pair) return NoTicket;
        // Searches only the bag of the seated pair, so the ids of other pairs' tickets are
        // refused.
        if (LoadTickets(pair).Cards.FirstOrDefault(card => card.Uuid == request.CardId) is not { } used) return NoTicket;
        // Replaces the ticket that was open before. Only its id is read later, as
        // SaveScratchedCell loads the cells again from the saved bag.
        openTickets.AddOrUpdate(lobby, used);
        PushToLobby(
            lobby, "game.scratch.card_push",
            new SCGameScratchCardPush { CardId = used.Uuid, IsOpen = request.IsOpen, IsClose = request.IsClose, Card = used });
        return new SCGameScratchCard();
    }

    [Route("game.scratch.scratch")]
    public Answer<SCGameScratchCard> ShowScratchingToLobby(Player player, CSGameScratchScratch request)
    {
        if (FindLobbyWithTicket(player, request.CardId) is not { } lobby) return NoTicket;
        // Passes the strokes on without saving them. Only SaveScratchedCell changes the ticket.
        PushToLobby(
            lobby, "game.scratch.scratch_push", new SCGameScratchScratchPush { CellScratches = { request.CellScratches } }, except: player);
        return new SCGameScratchCard();
    }

    /// <summary>Marks a cell as scratched. When all cells are open, both players get the prize.</summary>
    [Route("game.scratch.cellFinish", RequiresDisk = true)]
    public Answer<SCGameScratchCellFinish> SaveScratchedCell(Player player, CSGameScratchCellFinish request)
    {
        if (FindLobbyWithTicket(player, request.CardId) is not { } lobby || Server.Get<Ranked>().GetOrAddPair(lobby) is not { } pair)
            return NoTicket;
        var bag = LoadTickets(pair);
        if (bag.Cards.FirstOrDefault(held => held.Uuid == request.CardId) is not { } card
            || GetCells(card).FirstOrDefault(cell => cell.Uuid == request.CellId) is not { } finished)
            return NoTicket;
        finished.IsOpen = true;
        var isDone = GetCells(card).All(cell => cell.IsOpen);
        // Save the bag without the ticket before paying. A repeated request then no longer finds
        // the ticket, so it can't pay the prize again.
        if (isDone) bag.Cards.Remove(card);
        SaveTickets(pair, bag);
        if (isDone) PayPrize(lobby, pair, card);
        return new SCGameScratchCellFinish();
    }

    [Route("game.scratch.records")]
    public SCGameScratchRecords GetWinners(Player player, CSGameScratchRecords request)
    {
        var records = new SCGameScratchRecords();
        if (request.PageNum < 0 || request.NumPerPage is < 1 or > MaxWinners) return records;
        // Pages start at 0, so page 2 with 20 entries skips 40. The product is calculated as a
        // long and capped, because a huge page number would overflow an int.
        var earlier = (int)Math.Min((long)request.PageNum * request.NumPerPage, int.MaxValue);
        var isShown = Server.Get<Admission>().GetAuthorFilter(player.Uid);
        // Filter before skipping, so that hidden winners don't leave gaps in the pages.
        foreach (var win in LoadWinners().Where(win => isShown(win.Uids)).Skip(earlier).Take(request.NumPerPage))
            records.Records.Add(new Scratch.Types.CardRecord { CardType = win.Type, Coins = (ulong)win.Coins, PlayerName = { win.Names } });
        return records;
    }

    internal void AddTickets(RankedPair pair, int ticketType, int count)
    {
        var bag = LoadTickets(pair);
        // The id is the current time in milliseconds, or one more than the highest id in the bag
        // if that is greater. Three tickets added to an empty bag at time 1000 get 1000, 1001 and
        // 1002, although the clock may not have moved.
        for (var i = 0; i < count; i++)
            bag.Cards.Add(
                PrintTicket(ticketType,
                    Math.Max(Server.Clock.Milliseconds, bag.Cards.Select(card => card.Uuid + 1).DefaultIfEmpty().Max())));
        SaveTickets(pair, bag);
    }

    /// <summary>
    /// Has to return every cell of a ticket, because SaveScratchedCell takes a ticket as finished
    /// when all of these are open.
    /// </summary>
    private static IEnumerable<Scratch.Types.CardCell> GetCells(Card card) => card.Type switch
    {
        1 => card.Card1.WinningCells.Concat(card.Card1.PoolCells),
        2 => card.Card2.PoolCells.Append(card.Card2.WinningCells),
        _ =>
            card.Card3.IconWinningCell.Concat(card.Card3.IconPoolCells)
                .Concat(card.Card3.NumberWinningCells)
                .Concat(card.Card3.NumberPoolCells),
    };

    /// <summary>
    /// Together with the account of the smaller uid, this identifies the pair whatever the seat
    /// order: uids 12 and 5 use account 5 and "tickets with 12". The season isn't part of the key,
    /// so tickets outlast it.
    /// </summary>
    private static string GetSaveKey(RankedPair pair) => $"tickets with {pair.Uids.Max()}";

    private static void PushToLobby(Lobby lobby, string route, Google.Protobuf.IMessage message, Player? except = null)
    {
        foreach (var member in lobby.Members) if (member != except) member.Push(route, message);
    }

    /// <summary>
    /// Copies the cards into a new message, because the saved bag has the same type and shouldn't
    /// carry the flags for opening and closing.
    /// </summary>
    private static void PushTickets(Lobby lobby, SCGameScratchCardsBagPush bag, bool isOpening, bool isClosing) =>
        PushToLobby(
            lobby, "game.scratch.cardsBag_push",
            new SCGameScratchCardsBagPush { IsOpen = isOpening, IsClose = isClosing, Cards = { bag.Cards } });

    /// <summary>
    /// Returns null for members without a seat, so they can watch through the pushes but can't open
    /// or scratch a ticket.
    /// </summary>
    private Lobby? FindReadyRankedLobby(Player player) =>
        Server.Get<Lobbies>().Find(player) is { Game: Ranked, Phase: HouseGame.Types.Phase.Ready } lobby
            && lobby.FindSeat(player) is not null
            ? lobby
            : null;

    private Lobby? FindLobbyWithTicket(Player player, long ticketId) =>
        FindReadyRankedLobby(player) is { } lobby && openTickets.TryGetValue(lobby, out var opened) && opened.Uuid == ticketId
            ? lobby : null;

    private SCGameScratchCardsBagPush LoadTickets(RankedPair pair) =>
        Server.Accounts.Load<SCGameScratchCardsBagPush>(pair.Uids.Min(), GetSaveKey(pair)) ?? new SCGameScratchCardsBagPush();

    private void SaveTickets(RankedPair pair, SCGameScratchCardsBagPush bag) =>
        Server.Accounts.Save(pair.Uids.Min(), GetSaveKey(pair), bag);

    private void PayPrize(Lobby lobby, RankedPair pair, Card card)
    {
        // From here on, scratching requests for this ticket are refused until another one is
        // opened.
        openTickets.Remove(lobby);
        var prize = TicketPrinter.GetPrize(card);
        // Each seated player except residents gets the full prize; it isn't split.
        foreach (var player in lobby.Seats.Values.Select(seat => seat.Player).Where(player => player is not Resident && prize > 0))
        {
            Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, prize));
            Server.Get<Wallet>().PushBelongingsInGame(player);
        }
        // MinListedPrize is at least 1, so a losing ticket never enters the list.
        if (prize >= MinListedPrize)
        {
            // The newest win comes first, so the cut at MaxWinners drops the oldest.
            Server.Accounts.Save(
                AccountStore.ParkUid, WinnersKey,
                LoadWinners().Prepend(new TicketWin { Uids = pair.Uids, Names = pair.Names, Type = card.Type, Coins = prize })
                    .Take(MaxWinners).ToList());
        }
        // Also sent for a prize of 0, so that the lobby learns the result of a losing ticket.
        PushToLobby(
            lobby, "game.scratch.claim_push",
            new SCGameScratchClaimPush { CardId = card.Uuid, Coins = (ulong)prize, GiftCoins = (ulong)prize });
    }

    /// <summary>Returns the latest winners. A new list starts with some residents, so that it isn't empty.</summary>
    private List<TicketWin> LoadWinners()
    {
        // A saved list is returned as it is, so residents are only drawn while none has been
        // saved.
        if (Server.Accounts.Load<List<TicketWin>>(AccountStore.ParkUid, WinnersKey) is { } known) return known;
        var wins = new List<TicketWin>();
        var pairs = Server.Get<Seasons>().Current?.Pairs.FindAll(pair => pair.Uids.All(ResidentFriends.IsResident)) ?? [];
        while (pairs.Count > 0 && wins.Count < InitialWinnerCount)
        {
            var type = 1 + Server.Random.Next(3);
            // Smaller prizes are discarded and don't count towards InitialWinnerCount. Uids stays
            // empty for these entries.
            if (PickRandomPrize(type) is var coins && coins >= MinListedPrize)
                wins.Add(new TicketWin { Names = pairs[Server.Random.Next(pairs.Count)].Names, Type = type, Coins = coins });
        }
        Server.Accounts.Save(AccountStore.ParkUid, WinnersKey, wins);
        return wins;
    }

    /// <summary>
    /// The printer gets only prizes above 0 as decoys, but the ticket's own prize is drawn
    /// separately and may be 0.
    /// </summary>
    private Card PrintTicket(int ticketType, long uuid) =>
        new TicketPrinter(
            Server.Random,
            [.. Odds.Where(row => row.CardType == ticketType && row.Coins > 0).Select(row => row.Coins)])
                .PrintTicket(uuid, ticketType, PickRandomPrize(ticketType));

    private int PickRandomPrize(int ticketType)
    {
        var kinds = Odds.FindAll(row => row.CardType == ticketType);
        // Draws a row by weight. With counts 5, 3 and 2, the draw is from 0 to 9. A 6 becomes 1
        // after the first row and -2 after the second, so the second row is chosen. The type needs
        // at least one row with a positive count, otherwise First throws.
        var drawn = Server.Random.Next(kinds.Sum(row => row.Count));
        return kinds.First(row => (drawn -= row.Count) < 0).Coins;
    }
}
