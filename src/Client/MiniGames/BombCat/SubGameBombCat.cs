using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using PlayerInfo = DefProto.BombCat.Types.Player;

namespace Client;

/// <summary>The client's side of the card game Bomb Cat. Players draw cards in turn, and are out if they can't defuse a bomb.</summary>
[MiniGame(SubGameType.BombCat)]
public sealed partial class SubGameBombCat : SubGameBase
{
    private const string Sounds = "Assets/Art_MiniGame/Content/BombCat/Sound/";

    private static readonly int[][] Places = [[], [], [0, 3], [0, 2, 4], [0, 2, 3, 4], [0, 1, 2, 4, 5], [0, 1, 2, 3, 4, 5]];

    private readonly Dictionary<long, Card> _CardTypeDic = [];
    private SubGameMainUIBombCat? _SubGameMainUI;
    private SubGameBombCatControl? _SubGameBombCatControl;

    /// <summary>
    /// The players in the order of their seats. The list starts with the local player, or with the lobby's master for spectators.
    /// </summary>
    public List<PlayerInfo> PlayerList { get; } = [];

    /// <summary>The current state of the round, or null before the server has sent it.</summary>
    public SCBombCatInfoPush? BombCatInfoData { get; private set; }

    public bool IsSpectator => BombCatInfoData?.Players.ContainsKey(OwnUid) != true;

    /// <summary>All players except the local player.</summary>
    public IEnumerable<PlayerInfo> GetOnLinePlayerList => PlayerList.Where(player => player.Uid != OwnUid);

    /// <summary>The player who has to act now, even if it isn't their turn, or 0 after the round.</summary>
    public long AwaitedPlayer => BombCatInfoData switch
    {
        null or { Phase: Phase.Settle } => 0,
        { Play: { } play } when GetCardType(play.CardId) == CardType.CtRob => play.TargetPlayerUid,
        { } info => info.CurrentPlayerUid,
    };

    public override bool AwaitsPlayer => AwaitedPlayer == OwnUid;

    private static long OwnUid => DataManager.Instance.uid;

    /// <summary>Returns which of the table's six seats are occupied, numbered from 0.</summary>
    public int[] ShowPlayerIndex() => Places[PlayerList.Count];

    protected override string ScreenPath => UIDef.SubGameBombCatMainUI;

    public override void Init()
    {
        _SubGameMainUI = Screen?.Get<SubGameMainUIBombCat>();
        _SubGameBombCatControl = World.Current.FindFirst<SubGameBombCatControl>();
        var events = EventDispatcher.Instance;
        events.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatInfoPush, SCBombCatInfoPush);
        events.AddListener<SCBombCatAgainPush>(EventType.SubGameBombCatAgainPush, SCBombCatAgainPush);
        events.AddListener(EventType.SubGameBombCatExitPush, ReturnSpectatorToLobby);
    }

    public override void Update(float deltaTime) => UpdateEndGiftWindow();

    public PlayerInfo? GetPlayerInfo(long uid) => BombCatInfoData?.Players.GetValueOrDefault(uid);

    public string GetPlayerName(long uid) => GetPlayerInfo(uid)?.Nickname ?? "";

    /// <summary>Returns a card's type, or CtIdle if the local player hasn't seen the card during this round.</summary>
    public CardType GetCardType(long cardId) => _CardTypeDic.GetValueOrDefault(cardId)?.Type ?? CardType.CtIdle;

    /// <summary>Tells the player that the server has rejected their card.</summary>
    internal static void ShowCardRefusedMessage(CardType type) =>
        Util.ShowFlyText(TableManager.Instance.GetBombCatCardInfoByID((int)type)?.Name + "牌无法打出");

    private static void PlaySound(string soundName) => SoundManager.Instance.PlayEffectMusic(Sounds + soundName);

    private void RememberCard(Card? card)
    {
        if (card is not null) _CardTypeDic[card.Id] = card;
    }

    /// <summary>Sorts the players by seat, starting with the local player.</summary>
    private void SetPlayerList(SCBombCatInfoPush push)
    {
        if (push.Players.Count is < 2 or > 6) return;
        var sorted = push.Players.Values.OrderBy(player => player.Number).ToList();
        var anchor = IsSpectator ? FormTeamDataManager.Instance.GetMasterId() : OwnUid;
        var first = Math.Max(sorted.FindIndex(player => player.Uid == anchor), 0);
        PlayerList.Clear();
        PlayerList.AddRange(sorted.Skip(first).Concat(sorted.Take(first)));
    }

    private void SCBombCatAgainPush(SCBombCatAgainPush push)
    {
        if (push.Canceled) SubGameManager.Instance.ReturnToLobby();
        if (push.SelectedUids.Contains(OwnUid))
        {
            CloseEndGiftWindow();
            _SubGameMainUI?.SetWaitPlayObjState(true);
        }
        hasVoted = push.SelectedUids.Contains(OwnUid);
    }

    private void ReturnSpectatorToLobby()
    {
        if (IsSpectator) SubGameManager.Instance.ReturnToLobby();
    }

    private bool HasRoundEnded(Phase previousPhase, Phase newPhase) => newPhase == Phase.Settle && previousPhase != Phase.Settle;
}
