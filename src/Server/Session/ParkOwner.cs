using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using DefProto;

namespace Server;

/// <summary>Finds out which account belongs to the park's owner, and asks the player if necessary.</summary>
public sealed class ParkOwner(ParkServer server) : Feature(server)
{
    private const string OwnerKind = "host";
    private const int MaxQuestions = 3;

    private List<Account> possibleOwners = [];
    private Login homeLogin;
    private Login permanentLogin;
    private bool isUnsure;

    /// <summary>A random password with which the program that runs the park logs in as the owner.</summary>
    public string OwnerPassword { get; } = CreateKey();

    /// <summary>A random key with which other game windows on this computer prove that they aren't guests.</summary>
    public string ComputerKey { get; } = CreateKey();

    /// <summary>The owner's account, or null if the owner hasn't logged in to this park yet.</summary>
    public Account? Account { get; private set; }

    /// <summary>The uid of the owner's account, or 0 if there is none.</summary>
    internal long Uid => Account?.Uid ?? 0;

    /// <summary>The name of a former owner who may be the same person as the player, or null.</summary>
    public string? PossibleOwnerName => possibleOwners.FirstOrDefault()?.User.NickName;

    /// <summary>Finds out which account belongs to the player who runs the park.</summary>
    /// <param name="homeLogin">The player's login for this computer.</param>
    /// <param name="permanentLogin">The login that works wherever the park runs.</param>
    /// <param name="olderLogins">Logins that the player may have used before.</param>
    public void IdentifyOwner(Login homeLogin, Login permanentLogin, params Login[] olderLogins)
    {
        (this.homeLogin, this.permanentLogin) = (homeLogin, permanentLogin);
        // Include the first account, because it's the likely owner in saves from earlier versions.
        var formerOwners = Server.Accounts.FindSaves(OwnerKind).Select(save => save.Uid).Append(AccountStore.FirstUid).Distinct()
            .Select(Server.Accounts.FindAccount).OfType<Account>()
            .Where(one => one.User.Roles.Count > 0 && LoadOwnerRecord(one) is not { IsOver: true })
            .OrderByDescending(one => LoadOwnerRecord(one)?.Last).ToList();
        Account = olderLogins.Prepend(homeLogin).Select(one => Server.Accounts.OpenAccount(one.Name, one.Secret))
            .FirstOrDefault(known => known is not null)
            ?? formerOwners.Find(one => one.Name == homeLogin.Name);
        // If the player denied being a former owner last time, ask again, in case it was a mistake.
        if (Account is null || LoadOwnerRecord(Account) is { IsUnsure: true })
            possibleOwners = [.. formerOwners.Where(one => one != Account).Take(MaxQuestions)];
        isUnsure = Account is null && possibleOwners.Count > 0;
        if (Account is not null) SetOwnerAccount(Account);
    }

    /// <summary>Handles the player's answer when they are asked whether they are a former owner.</summary>
    public void AnswerOwnerQuestion(bool isFormerOwner)
    {
        var account = possibleOwners[0];
        possibleOwners.RemoveAt(0);
        if (!isFormerOwner) return;
        possibleOwners.Clear();
        isUnsure = false;
        if (Account is not null)
        {
            Server.Accounts.CloseAccount(Account);
            Server.Accounts.Save(Account.Uid, OwnerKind, new OwnerRecord { IsOver = true });
        }
        SetOwnerAccount(account);
    }

    /// <summary>Returns whether a login comes from the owner's program.</summary>
    /// <param name="current">The owner's login for this computer, or the one in the request.</param>
    /// <param name="permanent">The login that works wherever the park runs.</param>
    internal bool IsOwnerLogin(CSLogin login, out Login current, out Login permanent)
    {
        var isOwner = homeLogin != default && IsSameKey(login.Password, OwnerPassword);
        (current, permanent) = isOwner
            ? (homeLogin, permanentLogin) : (new(login.Account, login.Password), new(login.LastingAccount, login.LastingPassword));
        return isOwner;
    }

    /// <summary>
    /// Returns whether a login proves that the client runs on this computer. Its address doesn't, because guests who use a tunnel have the
    /// same one.
    /// </summary>
    internal bool IsFromThisComputer(CSLogin login) =>
        IsSameKey(login.ComputerKey, ComputerKey) || IsSameKey(login.Password, OwnerPassword);

    internal bool IsOwner(Player player) => player.Account == Account;

    internal void OnOwnerLogin(Account account)
    {
        Account = account;
        Server.Accounts.Save(account.Uid, OwnerKind, new OwnerRecord { Last = Server.Clock.Now, IsUnsure = isUnsure });
    }

    /// <summary>Returns the account of the park's first owner, or null if the login doesn't prove that it's theirs.</summary>
    internal Account? FindFirstOwner(CSLogin login)
    {
        if (login.HostProof.Length == 0 || Server.Accounts.FindAccount(AccountStore.FirstUid) is not { } first
            || first.Name != login.HostAccount || Server.Accounts.HasAdditionalLogins(first))
            return null;
        using var key = ServerCertificate.LoadOrCreate(Server).GetECDsaPublicKey()!;
        var name = Encoding.UTF8.GetBytes(login.LastingAccount);
        return key.VerifyData(name, login.HostProof.Span, HashAlgorithmName.SHA256) ? first : null;
    }

    private static string CreateKey() => Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    private static bool IsSameKey(string received, string key) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(received), Encoding.UTF8.GetBytes(key));

    private OwnerRecord? LoadOwnerRecord(Account account) => Server.Accounts.Load<OwnerRecord>(account.Uid, OwnerKind);

    /// <summary>Sets the owner's account, and replaces its password, because other parks may have seen the old one.</summary>
    private void SetOwnerAccount(Account account)
    {
        Account = account;
        // Guests can log in before the owner.
        Server.Get<PlayerNames>().KeepNamesOfFriends(account.Uid);
        if (Server.Accounts.IsFull) return;
        Account = Server.Accounts.RenameAccount(account, homeLogin.Name);
        Server.Accounts.ResetSecret(Account.Name, homeLogin.Secret);
        Server.Accounts.AddLogin(Account, permanentLogin);
    }

    private sealed class OwnerRecord
    {
        public DateTimeOffset Last;

        /// <summary>Whether the player has denied being a former owner. They are asked again at the next start.</summary>
        public bool IsUnsure;

        /// <summary>Whether the player has stopped using this account, because they have returned to an earlier one.</summary>
        public bool IsOver;
    }
}
