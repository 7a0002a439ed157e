using System.Text;
using DefProto;
using Tables;

namespace Server;

/// <summary>Handles logins, and saves each player's name, avatar and settings.</summary>
public sealed class Sessions(ParkServer server) : Feature(server)
{
    private const int StartCoins = 500;
    private const int OldestVersion = 25;
    private const int MaxNameLength = 24;

    /// <summary>The highest number that is tried in order when a name is taken.</summary>
    private const int MaxOrderedNumber = 60;
    private const int MaxRandomNumber = 1_000_000;

    /// <summary>Maximum length of an account name, in characters.</summary>
    private const int MaxAccountLength = 100;

    /// <summary>Maximum number of new accounts that one connection can create.</summary>
    private const int MaxNewAccounts = 5;
    private const string PositionKind = "place";
    internal const string DefaultName = "游客";
    private const string FreeAvatarKind = "free look";
    private const string SettingsKind = "client";

    private static readonly Refusal TooOld = new("OBE-004", "版本过低，请更新版本后再进入。");
    private static readonly Refusal WrongSecret = new("OEB-014", "账号或密码不正确。");
    private static readonly Refusal OwnerAccountOnly = new("OEB-014", "这是乐园主人的账号，只能在TA自己的电脑上用。");
    private static readonly Refusal TooMany = new("OBE-011", "one line brings only so many new players");
    private static readonly Refusal Full = new("OBE-013", "the park is full");
    private static readonly Refusal Closed = new("OBE-015", "the park isn't open to guests");
    private static readonly Refusal NoAccount = new("OBE-005", "a login needs an account and a secret");
    private static readonly Refusal NotYours = new("OBE-006", "that avatar is not the player's");
    private static readonly Refusal ChangedAvatarOften = new("OBE-012", "the player has just had other avatars", "换得太快啦，过一会儿再换吧");
    private static readonly Refusal RenamedOften = new("OBE-012", "the player has just taken other names", "名字改得太快啦，过一会儿再改吧");

    /// <summary>How long a rejected client stays connected, so that it can receive the reason.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(3);

    /// <summary>
    /// How long a client has to wait before it can ask for a new account again. Otherwise, the client that asks most often would get them
    /// all.
    /// </summary>
    private static readonly TimeSpan NewAccountPause = TimeSpan.FromSeconds(0.2);

    private static readonly TimeSpan MaxAbsence = TimeSpan.FromMinutes(10);

    private readonly Catalogue catalogue = new(server.Tables);

    /// <summary>
    /// Limits new accounts per network address, because each one is stored permanently. The limit is high, because a whole group of friends
    /// may share an address. Accounts that have to wait outside are counted apart, so that they don't keep others from entering later.
    /// </summary>
    private readonly RateLimit<(string Address, bool IsCrowded)> newAccountLimit =
        new(server.Clock, TimeSpan.FromSeconds(0.25), atOnce: 200);

    /// <summary>Limits how often a player can change their name. Otherwise, others couldn't find them to block them.</summary>
    private readonly RateLimit<long> nameChangeLimit = new(server.Clock, TimeSpan.FromMinutes(10), atOnce: 3);

    /// <summary>Limits how often a player can change their avatar, because everybody nearby hears it.</summary>
    private readonly SharedLimit avatarChangeLimit =
        new(server.Clock, TimeSpan.FromSeconds(30), playerAtOnce: 10, TimeSpan.FromSeconds(5), sharedAtOnce: 10);

    /// <summary>Limits how often a player can send a profile that hasn't changed, because everybody nearby receives it again.</summary>
    private readonly RateLimit<long> repeatLimit = new(server.Clock, TimeSpan.FromSeconds(5), atOnce: 10);

    /// <summary>The last day on which there were new accounts, and the uid of the first account created on that day.</summary>
    private (int Day, long Uid) firstNewAccount;

    /// <summary>Reports problems with the saved accounts to the owner, and replaces the player's avatar if it has expired.</summary>
    public override void OnLogin(Player player)
    {
        if (Server.Get<ParkOwner>().IsOwner(player) && Server.Accounts.StorageReport is { } loss)
        {
            Server.Accounts.StorageReport = null;
            Server.Get<Notices>().ShowOrSaveMessage(player.Uid, loss);
        }
        if (player.Account.User.Roles.FirstOrDefault() is not { } role || CanUseAvatar(player, role.Avatar)) return;
        var avatars = Server.Tables.Get<TableAvatar>();
        if (avatars is null
            || (avatars.Find(Server.Accounts.Load<Role>(player.Uid, FreeAvatarKind)?.Avatar ?? 0)
                ?? avatars.Rows.Find(row => row.Price == 0)) is not { } free)
            return;
        if (avatars.Find(role.Avatar) is { } worn)
            Server.Get<Notices>().ShowOrSaveMessage(player.Uid, $"形象“{worn.Name}”已到期，已为你换回“{free.Name}”。");
        Server.Accounts.Change(player.Account, user => user.Roles[0].Avatar = free.ID);
    }

    [Route("gateway.connector.login")]
    public Answer<SCLogin> Login(Connection connection, CSLogin request)
    {
        if (request.Version < OldestVersion) return TooOld;
        var parkOwner = Server.Get<ParkOwner>();
        if (parkOwner.IsFromThisComputer(request)) connection.MarkAsLocal();
        if (connection is { IsClosedToGuests: true, IsLocal: false }) return RejectBecauseClosed(connection);
        var isOwner = parkOwner.IsOwnerLogin(request, out var current, out var permanent);
        if (!IsValidLogin(current)) return NoAccount;
        var account = isOwner
            ? parkOwner.Account
            : Server.Accounts.OpenAccount(permanent.Name, permanent.Secret)
                ?? Server.Accounts.OpenAccount(current.Name, current.Secret, oldSecret: request.OldPassword)
                ?? parkOwner.FindFirstOwner(request);
        if (!isOwner && account is not null && account == parkOwner.Account) return OwnerAccountOnly;
        var isNew = account is null;
        if (isNew && (
            connection.NewAccountCount >= MaxNewAccounts
                || connection.Address is { } address && !newAccountLimit.IsUseAllowed(GetNewAccountLimitKey(address))))
        {
            connection.PauseLogins(NewAccountPause);
            return TooMany;
        }
        if (isNew && Server.Accounts.IsFull) return Refusal.DiskFull;
        // If the account name is already taken, create the account under the permanent login's name.
        account ??= Server.Accounts.OpenAccount(current.Name, current.Secret, CreateNewUser)
            ?? (IsValidLogin(permanent) ? Server.Accounts.OpenAccount(permanent.Name, permanent.Secret, CreateNewUser) : null);
        if (account is null) return WrongSecret;
        if (isOwner) parkOwner.OnOwnerLogin(account);
        if (Server.Get<Admission>().CheckEntry(connection, account) is { } refusal) return refusal;
        if (connection.TryTakeSlot?.Invoke(connection.IsLocal || !(isNew || IsNewStranger(account))) == false)
            return RejectBecauseFull(connection);
        connection.TryTakeSlot = null;
        // Save further logins only for players who can enter. Otherwise, others could fill the disk with them.
        if (IsValidLogin(permanent)) Server.Accounts.AddLogin(account, permanent);
        if (current.Name == account.Name || IsValidLogin(permanent))
            Server.Accounts.SetMainSecret(account, current.Name == account.Name ? current.Secret : permanent.Secret);
        if (isNew && firstNewAccount.Day != Server.Clock.Today) firstNewAccount = (Server.Clock.Today, account.Uid);
        if (connection.Player is { } previousPlayer) Server.LogOut(previousPlayer);
        // If the player has chosen a new name in another park, use it here, too. Otherwise, check whether someone else has their name now.
        var wantedName = IsDefaultName(request.NickName) ? account.User.NickName : request.NickName;
        if (ChooseName(wantedName, account.Uid) is var name
            && !IsDefaultName(name) && name != account.User.NickName && nameChangeLimit.TryUse(account.Uid))
            Server.Accounts.Change(account, user => RenameUser(user, name));
        if (request.Sex != UserSex.UsUnknown && request.Sex != account.User.Sex)
            Server.Accounts.Change(account, user => user.Sex = request.Sex);

        // Don't trust the client type that guests report, because players with a certain type can send lucky bags for free.
        var player = new Player(account, connection)
        {
            ClientType = connection.IsLocal ? request.ClientType : "",
            IsTrusted = Server.Get<Admission>().IsTrusted(account.Uid),
        };
        Server.LogIn(player);
        if (Server.Accounts.Load<LastPlace>(player.Uid, PositionKind) is { } last && Server.Clock.Now - last.Left < MaxAbsence)
            (player.LastPlaces[last.Type], player.FirstScene, player.FirstSceneUid) = (last, last.Type, last.SceneUid);
        if (request.Scene is { } wanted && Server.Get<Scenes>().IsSceneType(wanted.SceneType))
            (player.FirstScene, player.FirstSceneUid) = (wanted.SceneType, 0);
        return CreateLoginReply(player);

        User CreateNewUser() => CreateUser(connection, request.NickName);
    }

    [Route("login.user.refresh")]
    public SCLogin GetLoginData(Player player, CSLoginRefresh request) => CreateLoginReply(player);

    [Route("login.user.logout")]
    public SCLogin Logout(Player player, CSLogout request)
    {
        var farewell = CreateLoginReply(player);
        Server.LogOut(player);
        return farewell;
    }

    [Route("gateway.connector.new")]
    public SCConnector Connect(Connection connection, CSConnector request) => new();

    [Route("gateway.connector.ping")]
    public SCPing Ping(Connection connection, CSPing request) => new() { ServerCurTime = Server.Clock.Milliseconds };

    [Route("login.role.create", RequiresDisk = true)]
    public Answer<SCRoleCreate> CreateProfile(Player player, CSRoleCreate request)
    {
        if (!CanUseAvatar(player, request.Avatar)) return NotYours;
        var role = new Role { Uid = player.Uid, Avatar = request.Avatar, NickName = ChooseName(request.NickName, player.Uid) };
        if (role.NickName != player.Account.User.NickName && !nameChangeLimit.TryUse(player.Uid)) return RenamedOften;
        // Remember that a new player still has to choose an avatar, in case they lose the connection before they do.
        if (player.Account.User.Roles.Count == 0)
            Server.Accounts.Save(player.Uid, SettingsKind, new ClientSave(GetSettings(player)) { IsToChooseAvatar = true });
        Server.Accounts.Change(player.Account, user =>
        {
            user.Roles.Clear();
            user.Roles.Add(role);
            user.NickName = role.NickName;
        });
        RememberFreeAvatar(player, role);
        Server.Get<PlayerNames>().Keep(player.Uid, player.Name);
        Server.Get<Residents>().RemoveHiddenResidents();
        return new SCRoleCreate { Role = role };
    }

    [Route("login.role.update", RequiresDisk = true)]
    public Answer<CSRoleUpdate> UpdateProfile(Player player, CSRoleUpdate request)
    {
        if (player.Account.User.Roles is not [var role, ..] || request.Role is not { } wanted) return NotYours;
        // If the request only changes the name, keep the current avatar, even if it has expired.
        var avatar = wanted.Avatar != 0 ? wanted.Avatar : role.Avatar;
        if (avatar != role.Avatar && !CanUseAvatar(player, avatar)) return NotYours;
        var changesSex = request.Sex != UserSex.UsUnknown && request.Sex != player.Account.User.Sex;
        var changesName = wanted.NickName.Length > 0 && wanted.NickName != player.Account.User.NickName;
        if (avatar == role.Avatar && !changesSex && !changesName && !repeatLimit.TryUse(player.Uid))
            return new CSRoleUpdate { Role = role };
        if ((avatar != role.Avatar || changesSex) && !avatarChangeLimit.TryUse(player)) return ChangedAvatarOften;
        if (changesName && !nameChangeLimit.TryUse(player.Uid)) return RenamedOften;
        Server.Accounts.Change(player.Account, user =>
        {
            user.Roles[0].Avatar = avatar;
            if (changesName) RenameUser(user, ChooseName(wanted.NickName, player.Uid));
            if (changesSex) user.Sex = request.Sex;
        });
        RememberFreeAvatar(player, player.Account.User.Roles[0]);
        player.Scene?.MarkProfileChanged(player);
        Server.Get<Couples>().SendProfileToPartner(player);
        Server.Get<PlayerNames>().Keep(player.Uid, player.Name);
        Server.Get<Residents>().RemoveHiddenResidents();
        return new CSRoleUpdate { Role = player.Account.User.Roles[0] };
    }

    [Route("login.recharge.info")]
    public SCRechargeInfo GetCoinProducts(Player player, CSRechargeInfo request) => catalogue.Recharge;

    [Route("user.client.load")]
    public SCUserClientLoad LoadSettings(Player player, CSUserClientLoad request) =>
        new() { Save = GetSettings(player) };

    [Route("user.client.save", MaxBytes = 1 << 10, RequiresDisk = true)]
    public SCUserClientSave SaveSettings(Player player, CSUserClientSave request)
    {
        Server.Accounts.Save(player.Uid, SettingsKind, request.Save ?? new ClientSave());
        return new SCUserClientSave();
    }

    /// <summary>Clients report here whether the game's window is active. The server doesn't use this yet.</summary>
    [Route("user.phone.detail")]
    public void OnFocusChanged(Player player, CSPhoneDetail request) { }

    /// <summary>Saves a player's position in a scene, so that they can continue there when they come back.</summary>
    internal void SavePosition(Scene scene, Player player)
    {
        // Don't save the positions of riders and performers. Otherwise, riders would come back in mid-air.
        var isHere = Server.Get<Facilities>().FindRide(scene, player) is null && !scene.Get<Performers>().Contains(player);
        var place = isHere ? player.Transform : new PlayerTransform { Position = Vector3.Zero };
        // Forget the current position, too. Otherwise, the player would reappear there after visiting a lobby.
        if (!isHere) player.PositionSceneType = "";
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
        Server.Accounts.Save(player.Uid, PositionKind, last);
        // Remember this scene, so that the player returns to their friends after a mini-game.
        (player.FirstScene, player.FirstSceneUid) = (scene.Type, scene.Uid);
    }

    /// <summary>Returns whether a new player is still choosing their avatar and name.</summary>
    internal bool IsChoosingAvatar(Player player) => GetSettings(player).IsToChooseAvatar;

    /// <summary>
    /// Returns the settings that a player's client has saved. For new players, all pages of the guide book count as read.
    /// </summary>
    private ClientSave GetSettings(Player player) =>
        Server.Accounts.Load<ClientSave>(player.Uid, SettingsKind)
            ?? new ClientSave { ParkGuideViewedMaxId = { Server.Get<GuideBook>().NewestPageIds } };

    /// <summary>Returns whether a player can use an avatar. Free avatars are for everyone. The others must be bought, and expire.</summary>
    internal bool CanUseAvatar(Player player, int avatarId)
    {
        if (Server.Tables.Get<TableAvatar>()?.Find(avatarId) is not { } row) return false;
        var now = Server.Clock.Milliseconds;
        return row.Price == 0 || player.Account.User.DecorateAvatars.Any(owned => owned.Id == avatarId && owned.ValidTime >= now);
    }

    private void RememberFreeAvatar(Player player, Role role)
    {
        if (Server.Tables.Get<TableAvatar>()?.Find(role.Avatar) is { Price: 0 }) Server.Accounts.Save(player.Uid, FreeAvatarKind, role);
    }

    private static bool IsValidLogin(Login login) =>
        login.Name.Length is > 0 and <= MaxAccountLength && login.Secret.Length > 0 && !ResidentFriends.IsResidentAccount(login.Name);

    private bool IsNewStranger(Account account) =>
        firstNewAccount.Day == Server.Clock.Today && account.Uid >= firstNewAccount.Uid && !Server.Get<Admission>().IsTrusted(account.Uid);

    /// <summary>Disconnects a client to make room for another one. If the player is in the park, they are told why.</summary>
    internal void DisconnectToMakeRoom(Connection connection)
    {
        if (connection.Player is not { } player)
        {
            connection.Close();
            return;
        }
        Server.LogOut(player);
        RejectBecauseFull(connection);
        Server.Clock.RunAfter(ReadingTime, connection.Close);
    }

    private static Refusal RejectBecauseFull(Connection connection)
    {
        ParkServer.Disconnect(connection, "乐园里的人太多了，请过一会儿再来");
        return Full;
    }

    private static Refusal RejectBecauseClosed(Connection connection)
    {
        ParkServer.Disconnect(connection, "这座乐园没有开放。主人点“传送”里的“开放乐园”，你才能进来");
        return Closed;
    }

    private static void RenameUser(User user, string name)
    {
        user.NickName = name;
        foreach (var role in user.Roles) role.NickName = name;
    }

    /// <summary>Returns whether a name is a default name for new players, such as 游客 ("guest") or 游客2.</summary>
    private static bool IsDefaultName(string name) =>
        name.StartsWith(DefaultName, StringComparison.Ordinal) && name[DefaultName.Length..].All(char.IsAsciiDigit);

    /// <summary>Returns the name that others see for a player. If someone else has the same name, a number is added.</summary>
    private string ChooseName(string wanted, long uid)
    {
        // Keep only one space between words. Otherwise, lists that cut off the end of a name could show only a friend's name.
        var words = TextFilter.Clean(TextFilter.RemoveLookalikes(wanted)).Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        var name = string.Concat(string.Join(' ', words).EnumerateRunes().Take(MaxNameLength)).Trim();
        if (name.Length == 0 || TextFilter.ContainsForbiddenWord(name)) name = DefaultName;
        // After the first numbers, try random ones. Otherwise, thousands of similar names would make the search slow.
        var candidates = Enumerable.Range(2, int.MaxValue - 2)
            .Select(number => $"{name}{(number <= MaxOrderedNumber ? number : Server.Random.Next(MaxRandomNumber))}")
            .Prepend(name);
        return candidates.First(free => !Server.Get<PlayerNames>().IsTaken(free, exceptUid: uid));
    }

    private (string Address, bool IsCrowded) GetNewAccountLimitKey(string address) => (address, Server.Get<Strangers>().IsCrowded(address));

    private User CreateUser(Connection connection, string nickName)
    {
        connection.NewAccountCount++;
        if (connection.Address is { } address) newAccountLimit.TryUse(GetNewAccountLimitKey(address));
        var user = new User { NickName = ChooseName(nickName, uid: 0),
            Sex = Server.Random.Next(2) == 0 ? UserSex.UsMale : UserSex.UsFemale };
        user.AddMoney(Money.Types.Type.GoldCoin, StartCoins);
        user.AddMoney(Money.Types.Type.GiftCoin, 0);
        return user;
    }

    private SCLogin CreateLoginReply(Player player)
    {
        // If the stage has closed in the meantime, the player starts in the woods.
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
        Server.NotifyFeatures(feature => feature.AddDetails(player, login));
        return login;
    }
}
