using DefProto;
using Google.Protobuf;
using Tables;

namespace Server;

/// <summary>
/// Base class for a mini-game that is being played. A game can have several rounds, and ends when the players return to the lobby.
/// </summary>
public abstract class GameRoom : IOccupation
{
    private static readonly TimeSpan ReturnTime = TimeSpan.FromSeconds(2);

    /// <summary>How long players may read their results if a friend is waiting for a seat.</summary>
    private static readonly TimeSpan MaxReadingTime = TimeSpan.FromMinutes(1);

    private readonly List<ServerClock.Timer> timers = [];
    private readonly List<Player> players = [];
    private readonly List<Resident> extraResidents = [];
    private ServerClock.Timer? readingDeadline;

    /// <summary>Gift prices that players were offered in this round, by the player's uid and the gift's ID.</summary>
    private readonly Dictionary<(long Player, int Gift), int> offeredPrices = [];

    /// <summary>The players and residents who take part, in the order of their seats.</summary>
    public IReadOnlyList<Player> Players => players;

    public Lobby Lobby { get; private set; } = null!;

    public Scene Scene { get; private set; } = null!;

    /// <summary>Whether the game has started. Until then, it waits for players to arrive in the scene.</summary>
    public bool HasBegun { get; private set; }

    protected ParkServer Server { get; private set; } = null!;

    protected ServerClock Clock => Server.Clock;

    protected Random Random => Server.Random;

    /// <summary>Residents who take part without a seat in the lobby.</summary>
    internal IReadOnlyList<Resident> ExtraResidents => extraResidents;

    /// <summary>The players and residents who take part, grouped by team.</summary>
    private protected IEnumerable<IGrouping<int, Player>> Sides =>
        players.Index().GroupBy(seat => Lobby.Game.GetTeamOfSeat(seat.Index), seat => seat.Item);

    internal bool HasHumanPlayers => players.Exists(player => player is not Resident);

    /// <summary>
    /// The human players who take part. Strangers come last, because the first player's client moves the residents, and could let them
    /// cheat.
    /// </summary>
    protected IEnumerable<Player> HumanPlayers => players.Where(player => player is not Resident).OrderBy(player => player.IsStranger);

    /// <summary>The message that sends everyone back to the lobby when the game ends, or null if clients need none.</summary>
    protected abstract (string Route, IMessage Message)? ReturnToLobbyPush { get; }

    /// <summary>
    /// Starts the game once all players have arrived in the scene. Implementations must also send them the state of the game.
    /// </summary>
    protected abstract void Begin();

    /// <summary>
    /// Called when a player or spectator arrives after the start of the game. Implementations must send them its current state.
    /// </summary>
    protected virtual void OnJoined(Player player) { }

    /// <summary>Called after a player has left the game for good, and has been removed from <see cref="Players"/>.</summary>
    protected virtual void OnLeft(Player player) { }

    /// <summary>
    /// Returns whether a player may enter the game's scene. If the game can't be watched, they must have had a seat when it began.
    /// </summary>
    internal bool LetsEnter(Player player) => Lobby.Game.CanBeWatched || Lobby.GetHomeLobby(player).Party.GetLastSeat(player) >= 0;

    /// <summary>Returns whether the game keeps the place of a player who has lost the connection, so that they can come back.</summary>
    protected internal virtual bool KeepsPlaceAfterDisconnect(Player player) => false;

    /// <summary>Called when a player has lost the connection, but keeps their place in the game for now.</summary>
    protected internal virtual void OnConnectionLost(Player player) { }

    /// <summary>Called when a player has logged in again after losing the connection.</summary>
    /// <param name="oldPlayer">The player's object from before the login. Each login creates a new one.</param>
    protected virtual void OnReturned(Player oldPlayer, Player player) { }

    /// <summary>Returns what a gift costs a player in this game, including any discount.</summary>
    protected internal virtual int GetGiftPrice(Player player, TableGift gift) =>
        offeredPrices.GetValueOrDefault((player.Uid, gift.ID), gift.Price);

    /// <summary>Returns an action that applies a prop, or null if the player can't use it now.</summary>
    protected internal virtual Action? GetPropEffect(Player player, int propsId) => null;

    /// <summary>
    /// Called when a player has given a gift to someone in this game. By default, this ends the player's discount on the gift.
    /// </summary>
    protected internal virtual void OnGiftGiven(Player player, Player target, TableGift gift, long amount) =>
        offeredPrices.Remove((player.Uid, gift.ID));

    /// <summary>
    /// Offers a player a gift that they can buy for someone else in the game. Returns null if the gift doesn't exist, or if the player is
    /// alone.
    /// </summary>
    /// <param name="discount">The new price, as a percentage of the full price.</param>
    protected GiftGoods? CreateGiftOffer(long playerUid, int giftId, int discount = 100, bool isSpecial = false)
    {
        if (players.Count < 2 || Server.Tables.Get<TableGift>()?.Find(giftId) is not { } gift) return null;
        var price = offeredPrices[(playerUid, giftId)] = gift.Price * discount / 100;
        return new GiftGoods { Id = giftId, OriginalPrice = gift.Price, Price = price, Discount = discount, IsSpecial = isSpecial };
    }

    /// <summary>Offers a player a gift that they can buy for someone else. Returns null if only residents could receive it.</summary>
    protected GiftGoods? CreateThankYouOffer(long playerUid, int giftId, int discount = 100, bool isSpecial = false) =>
        RoundGifts.HasGiftRecipient(FindGiftRecipients(playerUid), playerUid)
            ? CreateGiftOffer(playerUid, giftId, discount, isSpecial) : null;

    /// <summary>Returns everyone who may get a gift from a certain player after a round.</summary>
    protected virtual IEnumerable<Player> FindGiftRecipients(long playerUid) => players;

    /// <summary>Sends a message to everyone in the scene, including spectators.</summary>
    protected void Push(string route, IMessage message, Player? except = null) => Scene.Push(route, message, except);

    /// <summary>Returns whether this game still keeps a resident busy.</summary>
    bool IOccupation.Occupies(Resident resident) => Lobby.Room == this;

    /// <summary>Adds a resident who takes part without a seat in the lobby.</summary>
    /// <param name="participants">The players and residents who already take part.</param>
    protected Resident AddExtraResident(IEnumerable<Player> participants)
    {
        var resident = Server.Get<Residents>().ChooseResidentForMiniGame(participants);
        resident.Occupation = this;
        extraResidents.Add(resident);
        return resident;
    }

    /// <summary>Runs an action after a delay, unless the game has ended by then.</summary>
    protected ServerClock.Timer RunAfter(TimeSpan delay, Action action) => AddTimer(Clock.RunAfter(delay, action));

    protected ServerClock.Timer RunEvery(TimeSpan period, Action action) => AddTimer(Clock.RunEvery(period, action));

    /// <summary>Shows the opponents in a ranked match how far this team has come. Outside the ranked mode, this does nothing.</summary>
    /// <param name="progress">A number from 0 to 1.</param>
    protected void ShowProgressToOpponents(float progress) => Lobby.Game.OnProgress(Lobby, progress);

    /// <summary>Reports that this team has won or lost, which decides a ranked match. In other modes, this does nothing.</summary>
    protected void DecideRankedMatch(bool isWon) => Lobby.Game.OnDecided(Lobby, isWon);

    /// <summary>Called when the opponents in a ranked match have won.</summary>
    internal virtual void OnOpponentsWon() { }

    /// <summary>Ends the round, and shows everyone's result in the lobby.</summary>
    protected virtual void ShowResults(IEnumerable<GameResult> results)
    {
        Lobby.ShowResults(results);
        readingDeadline = RunAfter(MaxReadingTime, () => TryReturnForSpectator());
    }

    protected void PrepareNextRound()
    {
        readingDeadline?.Stop();
        offeredPrices.Clear();
        Lobby.StartNextRound();
    }

    /// <summary>Ends the game for everyone.</summary>
    /// <param name="isOverdue">Whether the time to vote on a rematch is up. If so, the next game can start without undecided
    /// players.</param>
    protected void End(bool isOverdue = false) => Lobby.EndGame(this, isOverdue);

    /// <summary>Ends the game and takes the players back to the lobby. A toast tells them why there is no rematch.</summary>
    private protected void ReturnToLobby(string reason, Player? except = null, bool isOverdue = false)
    {
        var others = HumanPlayers.Where(player => player != except).ToList();
        // Only ranked matches are played in pairs. They never have a rematch, so there is nothing to explain.
        if (Lobby.Game.IsPlayedInPairs) others.Clear();
        End(isOverdue);
        Server.Clock.RunAfter(ReturnTime, () =>
        {
            foreach (var other in others) Notices.ShowToast(other, reason);
        });
    }

    /// <summary>Returns to the lobby if a friend is watching who could play instead of a resident.</summary>
    private protected bool TryReturnForSpectator()
    {
        if (Lobby.ChooseSpectatorToPlay() is not { } friend) return false;
        ReturnToLobby($"{friend.Name}也想玩，先回到大厅");
        // Reserve a seat for the spectator now. Otherwise, the others could start a round before the spectator is back in the lobby.
        Lobby.TryTakeSeat(friend, -1);
        Lobby.PushState();
        return true;
    }

    internal void Initialize(ParkServer server, Lobby lobby, Scene scene, IEnumerable<Player> participants)
    {
        (Server, Lobby, Scene) = (server, lobby, scene);
        players.AddRange(participants);
    }

    internal void StartGame()
    {
        HasBegun = true;
        Begin();
    }

    internal void OnPlayerArrived(Player player)
    {
        if (HasBegun) OnJoined(player);
    }

    internal void ReplacePlayer(Player player, Player replacement) => players[players.IndexOf(player)] = replacement;

    internal void RestorePlayer(Player awayPlayer, Player returnedPlayer)
    {
        ReplacePlayer(awayPlayer, returnedPlayer);
        OnReturned(awayPlayer, returnedPlayer);
    }

    internal void RemovePlayer(Player player)
    {
        if (!players.Remove(player) || !HasBegun) return;
        OnLeft(player);
    }

    internal void SendOthersToLobby(Player? leavingPlayer)
    {
        if (ReturnToLobbyPush is var (route, message)) Push(route, message, except: leavingPlayer);
    }

    internal void StopTimers()
    {
        foreach (var timer in timers) timer.Stop();
        timers.Clear();
    }

    private ServerClock.Timer AddTimer(ServerClock.Timer timer)
    {
        // Forget finished timers. Otherwise, a round that never ends would need more and more memory.
        timers.RemoveAll(other => other.Action is null);
        timers.Add(timer);
        return timer;
    }
}
