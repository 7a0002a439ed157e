using System.Text;
using DefProto;
using Tables;

namespace Server;

/// <summary>Logging in, the player's roles, and the ping.</summary>
public sealed class Sessions(ParkServer server) : Feature(server)
{
    private const int StartCoins = 500;
    private const int OldestVersion = 25;
    private const int LongestName = 24;

    /// <summary>It is kept for good, and goes to all who sit in a lobby with them.</summary>
    private const int LongestAccount = 100;

    /// <summary>A client comes for one player, and for another who plays on the same machine.</summary>
    private const int MostNew = 5;
    private const string Place = "place";
    internal const string Visitor = "游客";
    private const string FreeLook = "free look";
    private const string ClientData = "client";

    private static readonly Refusal TooOld = new("OBE-004", "版本过低，请更新版本后再进入。");
    private static readonly Refusal WrongSecret = new("OEB-014", "账号或密码不正确。");
    private static readonly Refusal HostIsHome = new("OEB-014", "这是乐园主人的账号，只能在TA自己的电脑上用。");
    private static readonly Refusal TooMany = new("OBE-011", "one line brings only so many new players");
    private static readonly Refusal Full = new("OBE-013", "the park is full");
    private static readonly Refusal NoAccount = new("OBE-005", "a login needs an account and a secret");
    private static readonly Refusal NotYours = new("OBE-006", "that avatar is not the player's");
    private static readonly Refusal RenamedOften = new("OBE-012", "the player has just taken other names", "名字改得太快啦，过一会儿再改吧");

    /// <summary>A word is there by then, if its line still carries any.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(3);

    private static readonly TimeSpan LongestAway = TimeSpan.FromMinutes(10);

    private readonly Catalogue catalogue = new(server.Tables);

    /// <summary>A whole party may be new that comes through one tunnel. Each of them is kept for good.</summary>
    private readonly RateLimit<string> newcomers = new(server.Clock, TimeSpan.FromSeconds(6), atOnce: 200);

    /// <summary>Everybody has to learn each name, and who lives here gives way to it.</summary>
    private readonly RateLimit<long> names = new(server.Clock, TimeSpan.FromMinutes(1), atOnce: 5);

    /// <summary>The first account of those that have been made today.</summary>
    private (int Day, long Uid) firstNew;

    /// <summary>
    /// The park's own player learns once what has happened to the accounts. Who still wears what was theirs for a while comes in what
    /// they wore before.
    /// </summary>
    public override void OnLogin(Player player)
    {
        if (player.Connection is { IsOwn: true } && Server.Accounts.Loss is { } loss)
        {
            Server.Accounts.Loss = null;
            Server.Get<Notices>().Tell(player.Uid, loss);
        }
        if (player.Account.User.Roles.FirstOrDefault() is not { } role || MayWear(player, role.Avatar)) return;
        var looks = Server.Tables.Get<TableAvatar>();
        if (looks is null
            || (looks.Find(Server.Accounts.Load<Role>(player.Uid, FreeLook)?.Avatar ?? 0)
                ?? looks.Rows.Find(row => row.Price == 0)) is not { } free)
            return;
        if (looks.Find(role.Avatar) is { } worn) Server.Get<Notices>().Tell(player.Uid, $"形象“{worn.Name}”已到期，已为你换回“{free.Name}”。");
        Server.Accounts.Change(player.Account, user => user.Roles[0].Avatar = free.ID);
    }

    [Route("gateway.connector.login")]
    public Answer<SCLogin> Login(Connection connection, CSLogin request)
    {
        if (request.Version < OldestVersion) return TooOld;
        var hosts = Server.Get<ParkOwner>();
        var isHost = hosts.IsOwner(request, out var given, out var lasting);
        if (!IsUsable(given)) return NoAccount;
        var account = isHost
            ? hosts.Account
            : Server.Accounts.Open(lasting.Name, lasting.Secret)
                ?? Server.Accounts.Open(given.Name, given.Secret, oldSecret: request.OldPassword)
                ?? hosts.FindFormer(request);
        if (!isHost && account is not null && account == hosts.Account) return HostIsHome;
        var isNew = account is null;
        if (isNew && (connection.NewPlayers >= MostNew || connection.Address is { } address && !newcomers.Allows(address)))
            return TooMany;
        if (connection.FindRoom is not null && (isNew || IsStranger(account!))) return TurnAway(connection);
        if (isNew && Server.Accounts.IsFull) return Refusal.DiskFull;
        // Somebody else may have come by the name that is given. The other one nobody can know.
        account ??= Server.Accounts.Open(given.Name, given.Secret, Begin)
            ?? (IsUsable(lasting) ? Server.Accounts.Open(lasting.Name, lasting.Secret, Begin) : null);
        if (account is null) return WrongSecret;
        if (IsUsable(lasting)) Server.Accounts.Accept(account, lasting);
        if (given.Name == account.Name || IsUsable(lasting))
            Server.Accounts.Prefer(account, given.Name == account.Name ? given.Secret : lasting.Secret);
        if (isHost) hosts.Come(account);
        if (Server.Get<Admission>().Refuse(connection, account) is { } refusal) return refusal;
        if (connection.FindRoom?.Invoke() == false) return TurnAway(connection);
        connection.FindRoom = null;
        if (isNew && firstNew.Day != Server.Clock.Today) firstNew = (Server.Clock.Today, account.Uid);
        if (connection.Player is { } before) Server.Leave(before);
        // Whoever has taken another name in another park has it here as well; one that nobody chose replaces none.
        if (!IsGiven(request.NickName) && Name(request.NickName, account.Uid, account.User.NickName) is var name
            && !IsGiven(name) && name != account.User.NickName && names.TryTake(account.Uid))
            Server.Accounts.Change(account, user => Rename(user, name));
        if (request.Sex != UserSex.UsUnknown && request.Sex != account.User.Sex)
            Server.Accounts.Change(account, user => user.Sex = request.Sex);

        // As with payments, only the host app on the park's own machine is believed.
        var player = new Player(account, connection)
        {
            ClientType = connection.IsOwn ? request.ClientType : "", IsKnown = Server.Get<Admission>().Knows(account.Uid),
        };
        Server.Enter(player);
        if (Server.Accounts.Load<LastPlace>(player.Uid, Place) is { } last && Server.Clock.Now - last.Left < LongestAway)
            (player.LastPlaces[last.Type], player.FirstScene, player.FirstSceneUid) = (last, last.Type, last.SceneUid);
        if (request.Scene is { } wanted && Server.Get<Scenes>().IsKind(wanted.SceneType))
            (player.FirstScene, player.FirstSceneUid) = (wanted.SceneType, 0);
        return Describe(player);

        User Begin() => NewUser(connection, request.NickName);
    }

    [Route("login.user.refresh")]
    public SCLogin Refresh(Player player, CSLoginRefresh request) => Describe(player);

    [Route("login.user.logout")]
    public SCLogin Logout(Player player, CSLogout request)
    {
        var farewell = Describe(player);
        Server.Leave(player);
        return farewell;
    }

    [Route("gateway.connector.new")]
    public SCConnector Connect(Connection connection, CSConnector request) => new();

    [Route("gateway.connector.ping")]
    public SCPing Ping(Connection connection, CSPing request) => new() { ServerCurTime = Server.Clock.Milliseconds };

    [Route("login.role.create", RequiresDisk = true)]
    public Answer<SCRoleCreate> CreateRole(Player player, CSRoleCreate request)
    {
        if (!MayWear(player, request.Avatar)) return NotYours;
        var role = new Role { Uid = player.Uid, Avatar = request.Avatar, NickName = Name(request.NickName, player.Uid) };
        if (role.NickName != player.Account.User.NickName && !names.TryTake(player.Uid)) return RenamedOften;
        // Who leaves before their client has learned of the role has not chosen it.
        if (player.Account.User.Roles.Count == 0)
            Server.Accounts.Save(player.Uid, ClientData, new ClientSave(Kept(player)) { IsToChooseAvatar = true });
        Server.Accounts.Change(player.Account, user =>
        {
            user.Roles.Clear();
            user.Roles.Add(role);
            user.NickName = role.NickName;
        });
        KeepFreeLook(player, role);
        Server.Get<Residents>().RemoveHidden();
        return new SCRoleCreate { Role = role };
    }

    [Route("login.role.update", RequiresDisk = true)]
    public Answer<CSRoleUpdate> UpdateRole(Player player, CSRoleUpdate request)
    {
        if (player.Account.User.Roles is not [var role, ..] || request.Role is not { } wanted) return NotYours;
        // Who says nothing of their look keeps it; also who wears one that has run out in the meantime, and takes another name in it.
        var look = wanted.Avatar != 0 ? wanted.Avatar : role.Avatar;
        if (look != role.Avatar && !MayWear(player, look)) return NotYours;
        if (wanted.NickName.Length > 0 && wanted.NickName != player.Account.User.NickName && !names.TryTake(player.Uid))
            return RenamedOften;
        Server.Accounts.Change(player.Account, user =>
        {
            user.Roles[0].Avatar = look;
            if (wanted.NickName.Length > 0) Rename(user, Name(wanted.NickName, player.Uid));
            if (request.Sex != UserSex.UsUnknown) user.Sex = request.Sex;
        });
        KeepFreeLook(player, player.Account.User.Roles[0]);
        player.Scene?.Change(player);
        Server.Get<Couples>().Introduce(player);
        Server.Get<Residents>().RemoveHidden();
        return new CSRoleUpdate { Role = player.Account.User.Roles[0] };
    }

    [Route("login.recharge.info")]
    public SCRechargeInfo Recharge(Player player, CSRechargeInfo request) => catalogue.Recharge;

    [Route("user.client.load")]
    public SCUserClientLoad Load(Player player, CSUserClientLoad request) =>
        new() { Save = Kept(player) };

    [Route("user.client.save", Longest = 1 << 10, RequiresDisk = true)]
    public SCUserClientSave Save(Player player, CSUserClientSave request)
    {
        Server.Accounts.Save(player.Uid, ClientData, request.Save ?? new ClientSave());
        return new SCUserClientSave();
    }

    /// <summary>Tells whether the client runs in front; nothing hangs on it yet.</summary>
    [Route("user.phone.detail")]
    public void Pause(Player player, CSPhoneDetail request) { }

    /// <summary>Keeps where a player stands, for when they come back.</summary>
    internal void Remember(Scene scene, Player player)
    {
        // Who is torn off a ride would hang in the air, and who has left the stage would stand on it unheard.
        var isHere = Server.Get<Facilities>().FindRide(scene, player) is null && !scene.Get<Performers>().Contains(player);
        var place = isHere ? player.Transform : new PlayerTransform { Position = Vector3.Zero };
        // Others come back from a lobby to where they still stand.
        if (!isHere) player.Ground = "";
        var last = player.LastPlaces[scene.Type] = new LastPlace
        {
            Type = scene.Type,
            SceneUid = scene.Uid,
            Left = Server.Clock.Now,
            X = place.Position.X,
            Y = place.Position.Y,
            Z = place.Position.Z,
            Rotation = place.Rotation,
        };
        Server.Accounts.Save(player.Uid, Place, last);
        // Who comes back from a game is among the friends whom they left.
        (player.FirstScene, player.FirstSceneUid) = (scene.Type, scene.Uid);
    }

    /// <summary>Whether a new player still chooses who to be, and by what name.</summary>
    internal bool IsChoosing(Player player) => Kept(player).IsToChooseAvatar;

    /// <summary>What a player's client keeps here. To whom all is new, no page of the guide is news.</summary>
    private ClientSave Kept(Player player) =>
        Server.Accounts.Load<ClientSave>(player.Uid, ClientData)
            ?? new ClientSave { ParkGuideViewedMaxId = { Server.Get<GuideBook>().NewestPages } };

    /// <summary>Free looks are everybody's; others belong to whoever has bought them, until their time is over.</summary>
    internal bool MayWear(Player player, int avatar)
    {
        if (Server.Tables.Get<TableAvatar>()?.Find(avatar) is not { } row) return false;
        var now = Server.Clock.Milliseconds;
        return row.Price == 0 || player.Account.User.DecorateAvatars.Any(owned => owned.Id == avatar && owned.ValidTime >= now);
    }

    private void KeepFreeLook(Player player, Role role)
    {
        if (Server.Tables.Get<TableAvatar>()?.Find(role.Avatar) is { Price: 0 }) Server.Accounts.Save(player.Uid, FreeLook, role);
    }

    private static bool IsUsable(Login login) =>
        login.Name.Length is > 0 and <= LongestAccount && login.Secret.Length > 0 && !ResidentFriends.IsResidentAccount(login.Name);

    private bool IsStranger(Account account) =>
        firstNew.Day == Server.Clock.Today && account.Uid >= firstNew.Uid && !Server.Get<Admission>().Knows(account.Uid);

    /// <summary>Somebody else gets the place. Who is in the park reads why.</summary>
    internal void MakeRoom(Connection connection)
    {
        if (connection.Player is not { } player)
        {
            connection.Close();
            return;
        }
        Server.Leave(player);
        TurnAway(connection);
        Server.Clock.After(ReadingTime, connection.Close);
    }

    private static Refusal TurnAway(Connection connection)
    {
        ParkServer.End(connection, "乐园里的人太多了，请过一会儿再来");
        return Full;
    }

    private static void Rename(User user, string name)
    {
        user.NickName = name;
        foreach (var role in user.Roles) role.NickName = name;
    }

    /// <summary>A name with a number, as a new player gets it.</summary>
    private static bool IsGiven(string name) =>
        name.StartsWith(Visitor, StringComparison.Ordinal) && name[Visitor.Length..].All(char.IsAsciiDigit);

    /// <summary>The name by which others know an account here. Of two who want the same one, the later gets a number behind it.</summary>
    /// <param name="before">What they were called the last time: the number that somebody has got stays theirs.</param>
    private string Name(string wanted, long uid, string before = "")
    {
        var name = string.Concat(TextFilter.Clean(TextFilter.Typed(wanted)).EnumerateRunes().Take(LongestName)).Trim();
        if (name.Length == 0 || TextFilter.IsForbidden(name)) name = Visitor;
        var isTaken = Server.Get<Friends>().TakenNames(uid);
        var all = Enumerable.Range(2, int.MaxValue - 2).Select(number => $"{name}{number}").Prepend(name);
        return all.Take(Friends.MostNames).Contains(before) && !isTaken(before) ? before : all.First(free => !isTaken(free));
    }

    private User NewUser(Connection connection, string nickName)
    {
        connection.NewPlayers++;
        if (connection.Address is { } address) newcomers.TryTake(address);
        var user = new User { NickName = Name(nickName, uid: 0), Sex = Server.Random.Next(2) == 0 ? UserSex.UsMale : UserSex.UsFemale };
        user.AddMoney(Money.Types.Type.GoldCoin, StartCoins);
        user.AddMoney(Money.Types.Type.GiftCoin, 0);
        return user;
    }

    private SCLogin Describe(Player player)
    {
        // When the stage closes everybody goes to the woods, and so does who was away meanwhile.
        if (player.FirstScene == "stage" && !Server.Get<Stages>().IsOpen)
            (player.FirstScene, player.FirstSceneUid) = ("main", 0);
        var login = new SCLogin
        {
            User = player.Account.User,
            Account = player.Account.Name,
            ServerCurTime = Server.Clock.Milliseconds,
            GoodsList = catalogue.Goods,
            RecommendVersion = OldestVersion,
            LabGroup = { { (int)LabGroup.Types.Type.TblindBox, "A" }, { (int)LabGroup.Types.Type.TqualifyingReward, "A" } },
            Feature = new LabGroupFeature
            {
                BlindBox = 1,
                ParkPrice = 1,
                SceneChat = 1,
                NewBlindBox = 1,
                Recharge = 1,
                BilliardsMatching = 1,
                MatchThreeMatching = 1,
            },
            OwnsPark = Server.Get<ParkOwner>().IsOwner(player),
            SceneInfo = new LoginSceneInfo { Scene = new DefProto.Scene { SceneType = player.FirstScene, Id = player.FirstSceneUid } },
        };
        Server.NotifyFeatures(feature => feature.Describe(player, login));
        return login;
    }
}
