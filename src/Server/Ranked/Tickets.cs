using System.Runtime.CompilerServices;
using DefProto;
using Tables;
using Card = DefProto.Scratch.Types.Card;

namespace Server;

/// <summary>The scratch tickets that pairs get for their grades. Both scratch, and everybody in the lobby looks on.</summary>
public sealed class Tickets(ParkServer server) : Feature(server)
{
    private const string Winners = "ticket winners";
    private const int LongestList = 60;
    private const int FirstWinners = 12;

    private static readonly Refusal NoTicket = new("OBE-8320", "there is no such ticket");

    /// <summary>What a pair scratches.</summary>
    private readonly ConditionalWeakTable<Lobby, Card> open = [];

    /// <summary>Smaller prizes are not worth telling others.</summary>
    private int LeastTold => Math.Max(Server.Tables.Get<TableQualifying_Config>()?.Rows.FirstOrDefault()?.RecordMinThreshold ?? 0, 1);

    private List<TableQualifying_ScratchCard> Odds => Server.Tables.Get<TableQualifying_ScratchCard>()?.Rows ?? [];

    [Route("game.scratch.cardsInfo")]
    public SCGameScratchCardsInfo Info(Player player, CSGameScratchCardsInfo request)
    {
        var info = new SCGameScratchCardsInfo();
        foreach (var kind in Odds.GroupBy(row => row.CardType))
        {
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
    public Answer<SCGameScratchCardsBag> Open(Player player, CSGameScratchCardsBag request)
    {
        if (FindHouse(player) is not { } lobby || Server.Get<Ranked>().PairOf(lobby) is not { } pair) return NoTicket;
        Show(lobby, BagOf(pair), request.IsOpen, request.IsClose);
        return new SCGameScratchCardsBag();
    }

    [Route("game.scratch.card")]
    public Answer<SCGameScratchCard> Use(Player player, CSGameScratchCard request)
    {
        if (FindHouse(player) is not { } lobby || Server.Get<Ranked>().PairOf(lobby) is not { } pair) return NoTicket;
        if (BagOf(pair).Cards.FirstOrDefault(card => card.Uuid == request.CardId) is not { } used) return NoTicket;
        open.AddOrUpdate(lobby, used);
        Push(
            lobby, "game.scratch.card_push",
            new SCGameScratchCardPush { CardId = used.Uuid, IsOpen = request.IsOpen, IsClose = request.IsClose, Card = used });
        return new SCGameScratchCard();
    }

    [Route("game.scratch.scratch")]
    public Answer<SCGameScratchCard> Scrape(Player player, CSGameScratchScratch request)
    {
        if (FindOpen(player, request.CardId) is not { } lobby) return NoTicket;
        Push(
            lobby, "game.scratch.scratch_push", new SCGameScratchScratchPush { CellScratches = { request.CellScratches } }, except: player);
        return new SCGameScratchCard();
    }

    /// <summary>
    /// Whoever closes it in the middle goes on there, whatever they do in between. When nothing is covered any more, the prize is theirs.
    /// </summary>
    [Route("game.scratch.cellFinish", RequiresDisk = true)]
    public Answer<SCGameScratchCellFinish> Finish(Player player, CSGameScratchCellFinish request)
    {
        if (FindOpen(player, request.CardId) is not { } lobby || Server.Get<Ranked>().PairOf(lobby) is not { } pair) return NoTicket;
        var bag = BagOf(pair);
        if (bag.Cards.FirstOrDefault(held => held.Uuid == request.CardId) is not { } card
            || CellsOf(card).FirstOrDefault(cell => cell.Uuid == request.CellId) is not { } finished)
            return NoTicket;
        finished.IsOpen = true;
        var isDone = CellsOf(card).All(cell => cell.IsOpen);
        if (isDone) bag.Cards.Remove(card);
        Save(pair, bag);
        if (isDone) Claim(lobby, pair, card);
        return new SCGameScratchCellFinish();
    }

    [Route("game.scratch.records")]
    public SCGameScratchRecords Records(Player player, CSGameScratchRecords request)
    {
        var records = new SCGameScratchRecords();
        if (request.PageNum < 0 || request.NumPerPage is < 1 or > LongestList) return records;
        var earlier = (int)Math.Min((long)request.PageNum * request.NumPerPage, int.MaxValue);
        foreach (var win in LoadWinners().Skip(earlier).Take(request.NumPerPage))
            records.Records.Add(new Scratch.Types.CardRecord { CardType = win.Type, Coins = (ulong)win.Coins, PlayerName = { win.Names } });
        return records;
    }

    internal void Add(RankedPair pair, int type, int count)
    {
        var bag = BagOf(pair);
        for (var i = 0; i < count; i++)
            bag.Cards.Add(Print(type, Math.Max(Server.Clock.Milliseconds, bag.Cards.Select(card => card.Uuid + 1).DefaultIfEmpty().Max())));
        Save(pair, bag);
    }

    private static IEnumerable<Scratch.Types.CardCell> CellsOf(Card card) => card.Type switch
    {
        1 => card.Card1.WinningCells.Concat(card.Card1.PoolCells),
        2 => card.Card2.PoolCells.Append(card.Card2.WinningCells),
        _ =>
            card.Card3.IconWinningCell.Concat(card.Card3.IconPoolCells)
                .Concat(card.Card3.NumberWinningCells)
                .Concat(card.Card3.NumberPoolCells),
    };

    private static string KindOf(RankedPair pair) => $"tickets with {pair.Uids.Max()}";

    private static void Push(Lobby lobby, string route, Google.Protobuf.IMessage message, Player? except = null)
    {
        foreach (var member in lobby.Members) if (member != except) member.Push(route, message);
    }

    private static void Show(Lobby lobby, SCGameScratchCardsBagPush bag, bool opens, bool closes) =>
        Push(
            lobby, "game.scratch.cardsBag_push", new SCGameScratchCardsBagPush { IsOpen = opens, IsClose = closes, Cards = { bag.Cards } });

    private Lobby? FindHouse(Player player) =>
        Server.Get<Lobbies>().Find(player) is { Game: Ranked, Phase: HouseGame.Types.Phase.Ready } lobby && lobby.SeatOf(player) is not null
            ? lobby
            : null;

    private Lobby? FindOpen(Player player, long card) =>
        FindHouse(player) is { } lobby && open.TryGetValue(lobby, out var opened) && opened.Uuid == card ? lobby : null;

    private SCGameScratchCardsBagPush BagOf(RankedPair pair) =>
        Server.Accounts.Load<SCGameScratchCardsBagPush>(pair.Uids.Min(), KindOf(pair)) ?? new SCGameScratchCardsBagPush();

    private void Save(RankedPair pair, SCGameScratchCardsBagPush bag) => Server.Accounts.Save(pair.Uids.Min(), KindOf(pair), bag);

    private void Claim(Lobby lobby, RankedPair pair, Card card)
    {
        open.Remove(lobby);
        var prize = TicketPrinter.PrizeOf(card);
        foreach (var player in lobby.Seats.Values.Select(seat => seat.Player).Where(player => player is not Resident && prize > 0))
        {
            Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, prize));
            Server.Get<Wallet>().ShowInGame(player);
        }
        if (prize >= LeastTold)
        {
            Server.Accounts.Save(
                AccountStore.Park, Winners,
                LoadWinners().Prepend(new TicketWin { Names = pair.Names, Type = card.Type, Coins = prize }).Take(LongestList).ToList());
        }
        Push(
            lobby, "game.scratch.claim_push",
            new SCGameScratchClaimPush { CardId = card.Uuid, Coins = (ulong)prize, GiftCoins = (ulong)prize });
    }

    /// <summary>The residents have scratched some before anybody else came.</summary>
    private List<TicketWin> LoadWinners()
    {
        if (Server.Accounts.Load<List<TicketWin>>(AccountStore.Park, Winners) is { } known) return known;
        var wins = new List<TicketWin>();
        var pairs = Server.Get<Seasons>().Current?.Pairs.FindAll(pair => pair.Uids.All(ResidentFriends.IsResident)) ?? [];
        while (pairs.Count > 0 && wins.Count < FirstWinners)
        {
            var type = 1 + Server.Random.Next(3);
            if (Draw(type) is var coins && coins >= LeastTold)
                wins.Add(new TicketWin { Names = pairs[Server.Random.Next(pairs.Count)].Names, Type = type, Coins = coins });
        }
        Server.Accounts.Save(AccountStore.Park, Winners, wins);
        return wins;
    }

    private Card Print(int type, long uuid) =>
        new TicketPrinter(
            Server.Random,
            [.. Odds.Where(row => row.CardType == type && row.Coins > 0).Select(row => row.Coins)]).Print(uuid, type, Draw(type));

    private int Draw(int type)
    {
        var kinds = Odds.FindAll(row => row.CardType == type);
        var drawn = Server.Random.Next(kinds.Sum(row => row.Count));
        return kinds.First(row => (drawn -= row.Count) < 0).Coins;
    }
}
