using DefProto;
using Google.Protobuf;
using Tables;

namespace Server;

/// <summary>
/// One party at a mini-game, from the moment when everybody stands in its scene until the last player has left. A game
/// derives from it; all its methods run one at a time.
/// </summary>
public abstract class GameRoom : IOccupation
{
    private readonly List<ServerClock.Timer> timers = [];
    private readonly List<Player> players = [];
    private readonly List<Resident> extras = [];

    /// <summary>What gifts cost whom, as they were told in this round.</summary>
    private readonly Dictionary<(long Player, int Gift), int> offers = [];

    /// <summary>Those who play, by seat. Who is a <see cref="Resident"/> is moved by the server.</summary>
    public IReadOnlyList<Player> Players => players;

    public Lobby Lobby { get; private set; } = null!;

    public Scene Scene { get; private set; } = null!;

    /// <summary>Everybody is there.</summary>
    public bool HasBegun { get; private set; }

    protected ParkServer Server { get; private set; } = null!;

    protected ServerClock Clock => Server.Clock;

    protected Random Random => Server.Random;

    /// <summary>Residents who play along without a seat in the lobby.</summary>
    internal IReadOnlyList<Resident> Extras => extras;

    /// <summary>Those who play, by the sides on which they sit in the lobby.</summary>
    private protected IEnumerable<IGrouping<int, Player>> Sides =>
        players.Index().GroupBy(seat => Lobby.Game.SideOf(seat.Index), seat => seat.Item);

    internal bool HasHumanPlayers => players.Exists(player => player is not Resident);

    /// <summary>
    /// What sends back to the lobby whoever is still in the game when the party ends, players and watchers; none when nobody
    /// waits to be told.
    /// </summary>
    protected abstract (string Route, IMessage Message)? Farewell { get; }

    /// <summary>Everybody is there and listens: tell them how the game stands, and let it begin.</summary>
    protected abstract void Begin();

    /// <summary>Somebody came after the beginning, to play on or to watch: tell them how the game stands.</summary>
    protected virtual void OnCame(Player player) { }

    /// <summary>A player has given up, or their line is lost; they are no longer among <see cref="Players"/>.</summary>
    protected virtual void OnLeft(Player player) { }

    /// <summary>The game can go on for a while without a player whose line is lost, and takes them back.</summary>
    protected internal virtual bool WaitsFor(Player player) => false;

    /// <summary>A player is away for a while; they are still among <see cref="Players"/>.</summary>
    protected internal virtual void Miss(Player player) { }

    /// <summary>A player who was away is on their way back into the scene.</summary>
    /// <param name="before">The same person, as they were known until now.</param>
    protected virtual void OnReturned(Player before, Player player) { }

    /// <summary>What a gift costs a player here; a game may offer some for less.</summary>
    protected internal virtual int PriceOf(Player player, TableGift gift) => offers.GetValueOrDefault((player.Uid, gift.ID), gift.Price);

    /// <summary>What a bought prop does in this game as soon as it is paid for; null when the player can't use it now.</summary>
    protected internal virtual Action? Use(Player player, int propsId) => null;

    /// <summary>A player has given somebody here a gift.</summary>
    protected internal virtual void OnGiven(Player player, Player target, TableGift gift, long amount) =>
        offers.Remove((player.Uid, gift.ID));

    /// <summary>Offers a player something to give to somebody here. The first one costs them what they are told now.</summary>
    /// <param name="discount">What is left of the price, in hundredths.</param>
    /// <returns>Nothing when there is no such gift, or nobody left to give it to.</returns>
    protected GiftGoods? Offer(long player, int id, int discount = 100, bool isSpecial = false)
    {
        if (players.Count < 2 || Server.Tables.Get<TableGift>()?.Find(id) is not { } gift) return null;
        var price = offers[(player, id)] = gift.Price * discount / 100;
        return new GiftGoods { Id = id, OriginalPrice = gift.Price, Price = price, Discount = discount, IsSpecial = isSpecial };
    }

    /// <summary>Offers a player something to thank a friend with; nothing to who has played among residents.</summary>
    /// <inheritdoc cref="Offer"/>
    protected GiftGoods? OfferThanks(long player, int id, int discount = 100, bool isSpecial = false) =>
        RoundGifts.AreDue(MatesOf(player), player) ? Offer(player, id, discount, isSpecial) : null;

    /// <summary>Those whom a player may thank after a round.</summary>
    protected virtual IEnumerable<Player> MatesOf(long player) => players;

    /// <summary>Tells all in the scene, watchers too.</summary>
    protected void Push(string route, IMessage message, Player? except = null) => Scene.Push(route, message, except);

    /// <summary>Whoever plays along without a seat in the lobby.</summary>
    bool IOccupation.Occupies(Resident resident) => Lobby.Room == this;

    /// <summary>Somebody who joins in, though nobody in the lobby has seen them.</summary>
    protected Resident Invite(IEnumerable<Player> others)
    {
        var resident = Server.Get<Residents>().Invite(others);
        resident.Occupation = this;
        extras.Add(resident);
        return resident;
    }

    /// <summary>Does something later, unless all have left by then.</summary>
    protected ServerClock.Timer After(TimeSpan delay, Action action) => Keep(Clock.After(delay, action));

    protected ServerClock.Timer Every(TimeSpan period, Action action) => Keep(Clock.Every(period, action));

    /// <summary>Tells who plays against this party how far it is, from 0 to 1.</summary>
    protected void ShowProgress(float share) => Lobby.Game.OnProgress(Lobby, share);

    /// <summary>This party has done it, or has failed; another one may play against it.</summary>
    protected void Decide(bool isWon) => Lobby.Game.OnDecided(Lobby, isWon);

    /// <summary>Another party was quicker.</summary>
    internal virtual void Lose() { }

    /// <summary>The round is decided: the lobby shows how everybody did. They may begin another one with <see cref="Again"/>.</summary>
    protected virtual void Settle(IEnumerable<GameResult> results) => Lobby.Settle(results);

    protected void Again()
    {
        offers.Clear();
        Lobby.PlayOn();
    }

    /// <summary>Ends the party for all.</summary>
    /// <inheritdoc cref="Lobby.Close"/>
    protected void End(bool isOverdue = false) => Lobby.Close(this, isOverdue);

    internal void Open(ParkServer server, Lobby lobby, Scene scene, IEnumerable<Player> seated)
    {
        (Server, Lobby, Scene) = (server, lobby, scene);
        players.AddRange(seated);
    }

    internal void BeginNow()
    {
        HasBegun = true;
        Begin();
    }

    internal void Come(Player player)
    {
        if (HasBegun) OnCame(player);
    }

    /// <summary>Somebody else takes the place of a player who has not come.</summary>
    internal void Replace(Player missing, Player other) => players[players.IndexOf(missing)] = other;

    internal void Return(Player before, Player player)
    {
        Replace(before, player);
        OnReturned(before, player);
    }

    internal void Leave(Player player)
    {
        if (!players.Remove(player) || !HasBegun) return;
        OnLeft(player);
    }

    internal void SendBack(Player? leaver)
    {
        if (Farewell is var (route, message)) Push(route, message, except: leaver);
    }

    internal void StopTimers()
    {
        foreach (var timer in timers) timer.Stop();
        timers.Clear();
    }

    private ServerClock.Timer Keep(ServerClock.Timer timer)
    {
        timers.Add(timer);
        return timer;
    }
}
