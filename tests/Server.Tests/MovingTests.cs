using App;
using DefProto;
using Platform;
using Tables;

namespace Server.Tests;

/// <summary>Who everybody is, wherever a park and its players' files have gone.</summary>
public sealed class MovingTests : IDisposable
{
    private static readonly TableSet Tables = TestServer.LoadTables();

    private readonly DirectoryInfo computers = Directory.CreateTempSubdirectory("computers-");
    private readonly Dictionary<string, long> uids = [];

    /// <summary>Who plays in a second window of the host's computer.</summary>
    private string neighbour = "cat";

    /// <summary>anna's park, to which ben comes, and cat in a second window of anna's computer, goes on at somebody else's, and comes back.</summary>
    /// <param name="files">What is copied from anna's computer.</param>
    /// <param name="answer">What who has it then says, if they are asked whether they are anna.</param>
    /// <param name="host">Who they are.</param>
    [Theory]
    [InlineData("park/park.db", "dora", true, "anna")]
    [InlineData("park/park.db", "dora", false, "dora")]
    [InlineData("park/park.db", "ben", null, "ben")]
    [InlineData("park/park.db", "cat", null, "cat")]
    [InlineData("park/park.db account.json", "dora", null, "anna")]
    public async Task Whoever_has_the_park_everybody_goes_on_as_who_they_were(string files, string next, bool? answer, string host)
    {
        await Meet("anna", isEarlier: true);
        await Meet("anna", isEarlier: false);
        Copy("anna", next, files.Split(' '));
        // cat has a computer of her own by now.
        neighbour = "";
        if (host == "anna") uids[next] = uids["anna"];
        await Meet(next, isEarlier: false, answer);
        Assert.Equal(uids[host], uids[next]);
        Assert.Equal(host == "anna", uids[next] == uids["anna"]);
        await Meet(next, isEarlier: true);
        Copy(next, "anna", "park/park.db");
        await Meet("anna", isEarlier: false);
        await Meet("anna", isEarlier: true);
    }

    public void Dispose() => computers.Delete(recursive: true);

    private string FolderOf(string player) => Path.Combine(computers.FullName, player);

    private void Copy(string from, string to, params string[] files)
    {
        Directory.CreateDirectory(Path.Combine(FolderOf(to), "park"));
        foreach (var file in files) File.Copy(Path.Combine(FolderOf(from), file), Path.Combine(FolderOf(to), file), overwrite: true);
    }

    /// <summary>Opens the park on somebody's computer. Whoever was there before is who they were.</summary>
    /// <param name="isEarlier">Everybody plays an earlier version.</param>
    private async Task Meet(string host, bool isEarlier, bool? answer = null)
    {
        await using var park = await ParkHost.Start(new ParkServer(
            new ParkServerOptions { Port = 0, ContentPort = 0, Residents = 0, DataFolder = Path.Combine(FolderOf(host), "park") }, Tables));
        var name = KnownServers.FingerprintOf(park.Certificate!);
        var owner = Load(host);
        var logins = owner.LoginsAtHome(name);
        if (isEarlier) park.Park.Do(() => park.Park.Accounts.Claim(owner.Name, logins[2].Secret));
        else park.Park.Do(() => park.Park.Get<Hosts>().Begin(owner.Name, logins));
        Assert.Equal(answer is null ? null : "anna", park.Park.Get<Hosts>().Supposed);
        if (answer is { } isAnna) park.Park.Do(() => park.Park.Get<Hosts>().Answer(isAnna));
        await Come(host, isEarlier ? new CSLogin { Account = owner.Name, Password = logins[2].Secret } : owner.LogInAtHome(name));
        foreach (var guest in new[] { "anna", "ben", "cat", "dora" })
        {
            // Nobody is a guest beside themselves, and dora is there as soon as the park has been hers.
            if (uids.GetValueOrDefault(guest) == uids[host] || guest == "dora" && !uids.ContainsKey(guest)) continue;
            var server = guest == neighbour ? PlayerAccount.NeighboursPark : name;
            await Come(guest, Load(guest).LogInto(name, server, server));
        }

        async Task Come(string player, CSLogin login)
        {
            if (isEarlier) (login.LastingAccount, login.LastingPassword) = ("", "");
            (login.Version, login.NickName) = (25, player);
            using var link = new GameLink(new MemoryLineMaker(line => _ = park.Park.Serve(line)), TimeProvider.System);
            link.Connect("", 0);
            await HostTests.Until(link, () => link.IsConnected);
            SCLogin? reply = null;
            SCRoleCreate? role = null;
            link.Request<SCLogin>("gateway.connector.login", login, answer => reply = answer);
            link.Request<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = player }, answer => role = answer);
            await HostTests.Until(link, () => role is not null);
            if (!uids.TryAdd(player, reply!.User.Uid)) Assert.Equal((player, uids[player]), (player, reply.User.Uid));
            // In lobbies earlier versions look for the name by which they have come.
            if (isEarlier) Assert.Equal(login.Account, reply.Account);
            else Load(player).KnownAs(reply.Account, name).Save(FolderOf(player));
        }
    }

    private PlayerAccount Load(string player)
    {
        Directory.CreateDirectory(FolderOf(player));
        return PlayerAccount.Load(FolderOf(player), new KnownServers(Path.Combine(FolderOf(player), "known-servers.txt")), out _);
    }
}
