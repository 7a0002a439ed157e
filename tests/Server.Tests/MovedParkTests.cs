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

    /// <summary>The player in a second game on the park owner's computer.</summary>
    private string neighbour = "cat";

    /// <summary>The park of Anna, which Ben and Cat visit, moves to another computer and back again.</summary>
    /// <param name="files">The files that are copied from Anna's computer.</param>
    /// <param name="answer">What the new owner answers when asked whether they are Anna, or null if they aren't asked.</param>
    /// <param name="host">The player whose account the new owner should get.</param>
    /// <param name="isNew">Whether the current version of the game has opened the park before.</param>
    [Theory]
    [InlineData("park/park.db", "dora", true, "anna")]
    [InlineData("park/park.db", "dora", false, "dora")]
    [InlineData("park/park.db", "ben", null, "ben")]
    [InlineData("park/park.db", "ben", null, "ben", false)]
    [InlineData("park/park.db", "cat", null, "cat")]
    [InlineData("park/park.db account.json", "dora", null, "anna")]
    public async Task Whoever_has_the_park_everybody_goes_on_as_who_they_were(
        string files, string next, bool? answer, string host, bool isNew = true)
    {
        await Meet("anna", isEarlier: true);
        if (isNew) await Meet("anna", isEarlier: false);
        // An earlier version saves nothing by which a player from the owner's computer could be recognized on another one.
        else players.Remove("cat");
        Copy("anna", next, files.Split(' '));
        neighbour = "";
        if (host == "anna") uids[next] = uids["anna"];
        else if (!players.Contains(next)) players.Add(next);
        await Meet(next, isEarlier: false, answer);
        Assert.Equal(uids[host], uids[next]);
        Assert.Equal(host == "anna", uids[next] == uids["anna"]);
        await Meet(next, isEarlier: true);
        Copy(next, "anna", "park/park.db");
        await Meet("anna", isEarlier: false);
        await Meet("anna", isEarlier: true);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Who_has_said_no_by_accident_is_asked_once_more(bool isAnna)
    {
        await Meet("anna", isEarlier: false);
        // The owner is asked first about the player who had the park last.
        foreach (var (from, to) in new[] { ("anna", "ben"), ("ben", "anna") })
        {
            Copy(from, to, "park/park.db");
            await Meet(to, isEarlier: false);
        }
        Copy("anna", "dora", "park/park.db");
        await Meet("dora", isEarlier: false, answer: false);
        Assert.NotEqual(uids["anna"], uids["dora"]);
        if (isAnna) uids["dora"] = uids["anna"];
        await Meet("dora", isEarlier: false, answer: isAnna);
        await Meet("dora", isEarlier: true);
        await Meet("dora", isEarlier: false);
        players.Add("dora");
        Copy("dora", "ben", "park/park.db");
        await Meet("ben", isEarlier: false);
    }

    /// <summary>
    /// Eve has an old copy of the park's key. By now, Anna's account is protected by passwords, so the key alone must not open it.
    /// </summary>
    [Fact]
    public async Task Whoever_has_an_earlier_copy_of_the_park_comes_to_it_as_nobody_else()
    {
        await Meet("anna", isEarlier: true);
        Copy("anna", "eve", "park/server.pfx");
        await Meet("anna", isEarlier: false);
        players.Add("eve");
        (Load("eve") with { Name = Load("anna").Name }).Save(FolderOf("eve"));
        await Meet("anna", isEarlier: false);
        Assert.NotEqual(uids["anna"], uids["eve"]);
    }

    [Fact]
    public void Whose_account_file_is_damaged_goes_on_as_who_they_were()
    {
        var (name, key) = (Load("anna").Name, Load("anna").Key);
        File.WriteAllText(Path.Combine(FolderOf("anna"), "account.json"), "{");
        Assert.Equal((name, key), (Load("anna").Name, Load("anna").Key));
    }

    public void Dispose() => computers.Delete(recursive: true);

    private string FolderOf(string player) => Path.Combine(computers.FullName, player);

    private void Copy(string from, string to, params string[] files)
    {
        Directory.CreateDirectory(Path.Combine(FolderOf(to), "park"));
        foreach (var file in files) File.Copy(Path.Combine(FolderOf(from), file), Path.Combine(FolderOf(to), file), overwrite: true);
    }

    /// <summary>Opens the park on a player's computer, and checks that all players who were there before get their old accounts.</summary>
    /// <param name="isEarlier">Whether everyone uses an earlier version, which knows only one password for each account.</param>
    private async Task Meet(string host, bool isEarlier, bool? answer = null)
    {
        var folder = Path.Combine(FolderOf(host), "park");
        var isFirst = !File.Exists(Path.Combine(folder, "park.db"));
        if (isEarlier && !isFirst) Change("ALTER TABLE logins RENAME TO later");
        await using (var open = await ParkListener.Start(new ParkServer(
            new ParkServerOptions { Port = 0, ContentPort = 0, Residents = 0, DataFolder = folder }, Tables)))
        {
            var (park, hosts, owner) = (open.Park, open.Park.Get<ParkOwner>(), Load(host));
            var name = KnownServers.FingerprintOf(open.Certificate!);
            CSLogin login;
            if (isEarlier)
            {
                File.WriteAllBytes(Path.Combine(folder, "server.pfx"), open.Certificate!.Export(X509ContentType.Pkcs12));
                login = new CSLogin(owner.LogInto("", PlayerAccount.OwnPark, PlayerAccount.OwnPark)) { Account = owner.Name };
                park.Invoke(() => park.Accounts.ResetSecret(login.Account, login.Password));
            }
            else
            {
                park.Invoke(() => owner.Open(hosts, name));
                Assert.Equal(answer is null ? null : "anna", hosts.PossibleOwnerName);
                if (answer is { } isAnna) park.Invoke(() => hosts.AnswerOwnerQuestion(isAnna));
                login = new CSLogin { Account = owner.Name, Password = hosts.OwnerPassword };
            }
            await Come(park, host, login, name, isEarlier);
            foreach (var guest in players.Where(player => uids.GetValueOrDefault(player) != uids[host]))
            {
                var server = guest == neighbour ? PlayerAccount.NeighboursPark : name;
                await Come(park, guest, Load(guest).LogInto(isEarlier ? "" : name, server, server), name, isEarlier);
            }
        }
        if (isEarlier) Change($"DROP TABLE logins; {(isFirst ? "" : "ALTER TABLE later RENAME TO logins")}");

        void Change(string tables)
        {
            using var file = new SqliteConnection($"Data Source={Path.Combine(folder, "park.db")};Pooling=False");
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = tables;
            command.ExecuteNonQuery();
        }
    }

    private async Task Come(ParkServer park, string player, CSLogin login, string name, bool isEarlier)
    {
        if (!isEarlier && login.LastingAccount.Length > 0) login = Load(player).AsFormerHost(login, name, FolderOf(player));
        (login.Version, login.NickName) = (25, player);
        using var link = new GameLink(new MemoryConnector(line => _ = park.Serve(line)), TimeProvider.System);
        link.Connect("", 0);
        await ParkListenerTests.Until(link, () => link.IsConnected);
        SCLogin? reply = null;
        SCRoleCreate? role = null;
        link.Request<SCLogin>("gateway.connector.login", login, answer => reply = answer);
        link.Request<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = player }, answer => role = answer);
        await ParkListenerTests.Until(link, () => role is not null);
        if (!uids.TryAdd(player, reply!.User.Uid)) Assert.Equal((player, uids[player]), (player, reply.User.Uid));
        // Earlier versions recognize their player in a lobby by the login name, so the server must not change it.
        if (isEarlier) Assert.Equal(login.Account, reply.Account);
        else Load(player).KnownAs(reply.Account, name).Save(FolderOf(player));
    }

    private PlayerAccount Load(string player)
    {
        Directory.CreateDirectory(FolderOf(player));
        return PlayerAccount.Load(FolderOf(player), new KnownServers(Path.Combine(FolderOf(player), "known-servers.txt")), out _);
    }
}
