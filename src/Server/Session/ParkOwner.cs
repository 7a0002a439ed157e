using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using DefProto;

namespace Server;

/// <summary>
/// Who opens the park on their own machine: its first owner, or a friend who has taken it over. Whom nothing proves to be one of them, as
/// on a new computer, may still be: they are asked, and are nobody else before they have said so.
/// </summary>
public sealed class ParkOwner(ParkServer server) : Feature(server)
{
    private const string Kind = "host";
    private const int MostAsked = 3;

    private List<Account> supposed = [];
    private Login home;
    private Login lasting;
    private bool isUnsure;

    /// <summary>What only the program has in which the park runs. As long as it does, nobody else comes in as its player.</summary>
    public string TransferTo { get; } = Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    /// <summary>The player of that program; none before they have come for the first time.</summary>
    public Account? Account { get; private set; }

    /// <summary>The same by uid; 0 for none.</summary>
    internal long Uid => Account?.Uid ?? 0;

    /// <summary>Who the player may be, and is asked about next; none when they are known, or can be nobody who was here before.</summary>
    public string? Supposed => supposed.FirstOrDefault()?.User.NickName;

    /// <summary>The park runs in this player's program.</summary>
    /// <param name="home">What opens their account here from now on.</param>
    /// <param name="lasting">What does so wherever else the park runs.</param>
    /// <param name="older">What may have done so up to now.</param>
    public void Begin(Login home, Login lasting, params Login[] older)
    {
        (this.home, this.lasting) = (home, lasting);
        // Older parks know no more than who came first.
        var all = Server.Accounts.FindSaves(Kind).Select(save => save.Uid).Append(AccountStore.FirstUid).Distinct()
            .Select(Server.Accounts.Find).OfType<Account>()
            .Where(one => one.User.Roles.Count > 0 && Load(one) is not { IsOver: true })
            .OrderByDescending(one => Load(one)?.Last).ToList();
        Account = older.Prepend(home).Select(one => Server.Accounts.Open(one.Name, one.Secret)).FirstOrDefault(known => known is not null)
            ?? all.Find(one => one.Name == home.Name);
        // Whoever has said no by accident is asked once more at the next start.
        if (Account is null || Load(Account) is { IsUnsure: true })
            supposed = [.. all.Where(one => one != Account).Take(MostAsked)];
        isUnsure = Account is null && supposed.Count > 0;
        if (Account is not null) Settle(Account);
    }

    /// <summary>The player says whether they are the one who is <see cref="Supposed"/>.</summary>
    public void Answer(bool isThey)
    {
        var account = supposed[0];
        supposed.RemoveAt(0);
        if (!isThey) return;
        supposed.Clear();
        isUnsure = false;
        if (Account is not null)
        {
            Server.Accounts.Close(Account);
            Server.Accounts.Save(Account.Uid, Kind, new Host { IsOver = true });
        }
        Settle(account);
    }

    /// <summary>Whether the program's own player logs in, and by what; else what the request says.</summary>
    internal bool IsOwner(CSLogin login, out Login given, out Login other)
    {
        var isHost = home != default
            && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(login.Password), Encoding.UTF8.GetBytes(TransferTo));
        (given, other) = isHost ? (home, lasting) : (new(login.Account, login.Password), new(login.LastingAccount, login.LastingPassword));
        return isHost;
    }

    internal bool IsOwner(Player player) => player.Account == Account;

    internal void Come(Account account)
    {
        Account = account;
        Server.Accounts.Save(account.Uid, Kind, new Host { Last = Server.Clock.Now, IsUnsure = isUnsure });
    }

    /// <summary>
    /// Whoever gave their park away while it was of an earlier version can't prove to it who they are. But they have its key, and the park
    /// knows who came first.
    /// </summary>
    internal Account? FindFormer(CSLogin login)
    {
        if (login.HostProof.Length == 0 || Server.Accounts.Find(AccountStore.FirstUid) is not { } first
            || first.Name != login.HostAccount || Server.Accounts.HasLogins(first))
            return null;
        using var key = ServerCertificate.Load(Server).GetECDsaPublicKey()!;
        var name = Encoding.UTF8.GetBytes(login.LastingAccount);
        return key.VerifyData(name, login.HostProof.Span, HashAlgorithmName.SHA256) ? first : null;
    }

    private Host? Load(Account account) => Server.Accounts.Load<Host>(account.Uid, Kind);

    /// <summary>Earlier versions ask for the number at home. What opened the account there may have been shown to others.</summary>
    private void Settle(Account account)
    {
        Account = account;
        if (Server.Accounts.IsFull) return;
        Account = Server.Accounts.Rename(account, home.Name);
        Server.Accounts.Claim(Account.Name, home.Secret);
        Server.Accounts.Accept(Account, lasting);
    }

    private sealed class Host
    {
        public DateTimeOffset Last;

        /// <summary>Has said once that they are none of those before them.</summary>
        public bool IsUnsure;

        /// <summary>Has taken it back, and is somebody else.</summary>
        public bool IsOver;
    }
}
