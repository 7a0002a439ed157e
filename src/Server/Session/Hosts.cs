namespace Server;

/// <summary>
/// Who opens the park on their own machine: its first owner, or a friend who has taken it over. Whom nothing proves to be one of them, as on
/// a new computer, may still be: they are asked, and are nobody else before they have said so.
/// </summary>
public sealed class Hosts(ParkServer server) : Feature(server)
{
    private const string Kind = "host";
    private const int MostAsked = 3;

    private List<Account> supposed = [];
    private string number = "";
    private Login login;
    private Account? host;
    private bool isUnsure;

    /// <summary>Who the player may be, and is asked about next; none when they are known, or can be nobody who was here before.</summary>
    public string? Supposed => supposed.FirstOrDefault()?.User.NickName;

    /// <summary>The park runs in this player's program.</summary>
    /// <param name="number">What they are called at home.</param>
    /// <param name="logins">What may open their account: first what will from now on.</param>
    public void Begin(string number, params Login[] logins)
    {
        (this.number, login) = (number, logins[0]);
        // Older parks know no more than who came first.
        var all = Server.Accounts.FindSaves(Kind).Select(save => save.Uid).Append(AccountStore.FirstUid).Distinct()
            .Select(Server.Accounts.Find).OfType<Account>().OrderByDescending(one => Load(one)?.Last).ToList();
        var known = logins.Select(one => Server.Accounts.Open(one.Name, one.Secret)).FirstOrDefault(account => account is not null)
            ?? all.Find(one => one.Name == number);
        if (known is not null) LetIn(known);
        // Whoever has said no by accident is asked once more at the next start.
        if (known is null || Load(known) is { IsUnsure: true })
            supposed = [.. all.Where(one => one.Uid != known?.Uid && one.User.Roles.Count > 0).Take(MostAsked)];
        isUnsure = known is null && supposed.Count > 0;
    }

    /// <summary>The player says whether they are the one who is <see cref="Supposed"/>.</summary>
    public void Answer(bool isThey)
    {
        var account = supposed[0];
        supposed.RemoveAt(0);
        if (!isThey) return;
        supposed.Clear();
        isUnsure = false;
        Server.Accounts.Forget(login.Name);
        LetIn(account);
    }

    public override void OnLogin(Player player)
    {
        if (number.Length == 0) return;
        host ??= Server.Accounts.Open(login.Name, login.Secret);
        if (player.Account == host) Server.Accounts.Save(player.Uid, Kind, new Host { Last = Server.Clock.Now, IsUnsure = isUnsure });
    }

    /// <summary>The host's account, if it is the host who comes; also while the disk is full.</summary>
    internal Account? Find(Login given) => given == login ? host : null;

    private Host? Load(Account account) => Server.Accounts.Load<Host>(account.Uid, Kind);

    /// <summary>Earlier versions ask for the number at home. What opened the account there may have been shown to others.</summary>
    private void LetIn(Account account)
    {
        host = account;
        if (Server.Accounts.IsFull) return;
        host = Server.Accounts.Rename(account, number);
        Server.Accounts.Claim(host.Name, login.Secret);
        Server.Accounts.Accept(host, login);
    }

    private sealed class Host
    {
        public DateTimeOffset Last;

        /// <summary>Has said once that they are none of those before them.</summary>
        public bool IsUnsure;
    }
}
