using System.Security.Cryptography.X509Certificates;
using App;
using DefProto;
using Microsoft.Data.Sqlite;
using Platform;
using Tables;

namespace Server.Tests;

/// <summary>
/// Tests that players keep their accounts when a park's files move to another computer, or are used by another version of the game.
/// </summary>
public sealed class MovedParkTests : IDisposable
{
    private static readonly TableSet Tables = TestServer.LoadTables();

    private readonly DirectoryInfo computers = Directory.CreateTempSubdirectory("computers-");
    private readonly Dictionary<string, long> uids = [];
    private readonly List<string> players = ["anna", "ben", "cat"];

    /// <summary>The guest who is playing on the park owner's computer, or empty if there is none.</summary>
    private string playerOnOwnersComputer = "cat";

    /// <param name="files">The files that are copied to the new owner's computer.</param>
    /// <param name="answer">The new owner's answer when asked whether they are the previous owner, or null if they aren't asked.</param>
    /// <param name="expectedPlayer">The player whose account the new owner should get.</param>
    /// <param name="wasOpenedByCurrentVersion">Whether the current version of the game has opened the park before the move.</param>
    [Theory]
    [InlineData("park/park.db", "dora", true, "anna")]
    [InlineData("park/park.db", "dora", false, "dora")]
    [InlineData("park/park.db", "ben", null, "ben")]
    [InlineData("park/park.db", "ben", null, "ben", false)]
    [InlineData("park/park.db", "cat", null, "cat")]
    [InlineData("park/park.db account.json", "dora", null, "anna")]
    public async Task Players_keep_their_accounts_when_the_park_moves_to_another_computer(
        string files, string newOwner, bool? answer, string expectedPlayer, bool wasOpenedByCurrentVersion = true)
    {
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: true);
        if (wasOpenedByCurrentVersion) await OpenParkAndCheckAccounts("anna", isEarlierVersion: false);
        // Earlier versions don't save the password that Cat needs after the move.
        else players.Remove("cat");
        CopyFiles("anna", newOwner, files.Split(' '));
        playerOnOwnersComputer = "";
        if (expectedPlayer == "anna") uids[newOwner] = uids["anna"];
        else if (!players.Contains(newOwner)) players.Add(newOwner);
        await OpenParkAndCheckAccounts(newOwner, isEarlierVersion: false, answer);
        Assert.Equal(uids[expectedPlayer], uids[newOwner]);
        Assert.Equal(expectedPlayer == "anna", uids[newOwner] == uids["anna"]);
        await OpenParkAndCheckAccounts(newOwner, isEarlierVersion: true);
        CopyFiles(newOwner, "anna", "park/park.db");
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: false);
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: true);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Player_is_asked_again_whether_they_are_the_former_owner_after_answering_no(bool isAnna)
    {
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: false);
        // Move the park to Ben and back to Anna, so that Anna is its most recent owner.
        foreach (var (from, to) in new[] { ("anna", "ben"), ("ben", "anna") })
        {
            CopyFiles(from, to, "park/park.db");
            await OpenParkAndCheckAccounts(to, isEarlierVersion: false);
        }
        CopyFiles("anna", "dora", "park/park.db");
        await OpenParkAndCheckAccounts("dora", isEarlierVersion: false, answer: false);
        Assert.NotEqual(uids["anna"], uids["dora"]);
        if (isAnna) uids["dora"] = uids["anna"];
        await OpenParkAndCheckAccounts("dora", isEarlierVersion: false, answer: isAnna);
        await OpenParkAndCheckAccounts("dora", isEarlierVersion: true);
        await OpenParkAndCheckAccounts("dora", isEarlierVersion: false);
        players.Add("dora");
        CopyFiles("dora", "ben", "park/park.db");
        await OpenParkAndCheckAccounts("ben", isEarlierVersion: false);
    }

    /// <summary>The copy contains a key that no longer proves who owns the park.</summary>
    [Fact]
    public async Task Player_with_an_old_copy_of_the_park_cannot_log_in_as_its_owner()
    {
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: true);
        CopyFiles("anna", "eve", "park/server.pfx");
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: false);
        players.Add("eve");
        (LoadAccount("eve") with { Name = LoadAccount("anna").Name }).Save(GetFolder("eve"));
        await OpenParkAndCheckAccounts("anna", isEarlierVersion: false);
        Assert.NotEqual(uids["anna"], uids["eve"]);
    }

    [Fact]
    public void Player_keeps_their_login_when_the_account_file_is_damaged()
    {
        var (name, key) = (LoadAccount("anna").Name, LoadAccount("anna").Key);
        File.WriteAllText(Path.Combine(GetFolder("anna"), "account.json"), "{");
        Assert.Equal((name, key), (LoadAccount("anna").Name, LoadAccount("anna").Key));
    }

    public void Dispose() => computers.Delete(recursive: true);

    private string GetFolder(string player) => Path.Combine(computers.FullName, player);

    private void CopyFiles(string fromPlayer, string toPlayer, params string[] files)
    {
        Directory.CreateDirectory(Path.Combine(GetFolder(toPlayer), "park"));
        foreach (var file in files)
            File.Copy(Path.Combine(GetFolder(fromPlayer), file), Path.Combine(GetFolder(toPlayer), file), overwrite: true);
    }

    /// <summary>Opens the park on a player's computer, and checks that all earlier players get their old accounts.</summary>
    /// <param name="isEarlierVersion">Whether everyone uses an earlier version, which knows only one password for each account.</param>
    private async Task OpenParkAndCheckAccounts(string owner, bool isEarlierVersion, bool? answer = null)
    {
        var folder = Path.Combine(GetFolder(owner), "park");
        var isFirst = !File.Exists(Path.Combine(folder, "park.db"));
        if (isEarlierVersion && !isFirst) RunSql("ALTER TABLE logins RENAME TO later");
        await using (var open = await ParkListener.Start(new ParkServer(
            new ParkServerOptions { Port = 0, ContentPort = 0, Residents = 0, DataFolder = folder }, Tables)))
        {
            var (park, parkOwner, ownerAccount) = (open.Park, open.Park.Get<ParkOwner>(), LoadAccount(owner));
            var parkFingerprint = KnownServers.GetFingerprint(open.Certificate!);
            CSLogin login;
            if (isEarlierVersion)
            {
                File.WriteAllBytes(Path.Combine(folder, "server.pfx"), open.Certificate!.Export(X509ContentType.Pkcs12));
                login = new CSLogin(
                    ownerAccount.CreateLogin("", PlayerAccount.OwnPark, PlayerAccount.OwnPark)) { Account = ownerAccount.Name };
                park.Invoke(() => park.Accounts.ResetSecret(login.Account, login.Password));
            }
            else
            {
                park.Invoke(() => ownerAccount.RegisterAsOwner(parkOwner, parkFingerprint));
                Assert.Equal(answer is null ? null : "anna", parkOwner.PossibleOwnerName);
                if (answer is { } isAnna) park.Invoke(() => parkOwner.AnswerOwnerQuestion(isAnna));
                login = new CSLogin { Account = ownerAccount.Name, Password = parkOwner.OwnerPassword };
            }
            await LogInAndCheckAccount(park, owner, login, parkFingerprint, isEarlierVersion);
            foreach (var guest in players.Where(player => uids.GetValueOrDefault(player) != uids[owner]))
            {
                var server = guest == playerOnOwnersComputer ? PlayerAccount.OtherLocalPark : parkFingerprint;
                await LogInAndCheckAccount(
                    park, guest, LoadAccount(guest).CreateLogin(isEarlierVersion ? "" : parkFingerprint, server, server),
                    parkFingerprint, isEarlierVersion);
            }
        }
        if (isEarlierVersion) RunSql($"DROP TABLE logins; {(isFirst ? "" : "ALTER TABLE later RENAME TO logins")}");

        void RunSql(string tables)
        {
            using var file = new SqliteConnection($"Data Source={Path.Combine(folder, "park.db")};Pooling=False");
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = tables;
            command.ExecuteNonQuery();
        }
    }

    private async Task LogInAndCheckAccount(ParkServer park, string player, CSLogin login, string parkFingerprint, bool isEarlierVersion)
    {
        if (!isEarlierVersion && login.LastingAccount.Length > 0)
            login = LoadAccount(player).AddFormerOwnerProof(login, parkFingerprint, GetFolder(player));
        (login.Version, login.NickName) = (25, player);
        using var link = new GameLink(new MemoryConnector(line => _ = park.Serve(line)), TimeProvider.System);
        link.Connect("", 0);
        await ParkListenerTests.WaitUntil(link, () => link.IsConnected);
        SCLogin? reply = null;
        SCRoleCreate? role = null;
        link.Request<SCLogin>("gateway.connector.login", login, answer => reply = answer);
        link.Request<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = player }, answer => role = answer);
        await ParkListenerTests.WaitUntil(link, () => role is not null);
        if (!uids.TryAdd(player, reply!.User.Uid)) Assert.Equal((player, uids[player]), (player, reply.User.Uid));
        // Earlier versions recognise their player in a lobby by the login name, so the server must not change it.
        if (isEarlierVersion) Assert.Equal(login.Account, reply.Account);
        else LoadAccount(player).WithNameInPark(reply.Account, parkFingerprint).Save(GetFolder(player));
    }

    private PlayerAccount LoadAccount(string player)
    {
        Directory.CreateDirectory(GetFolder(player));
        return PlayerAccount.Load(GetFolder(player), new KnownServers(Path.Combine(GetFolder(player), "known-servers.txt")), out _);
    }
}
