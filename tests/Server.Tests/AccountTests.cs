using DefProto;
using Microsoft.Data.Sqlite;

namespace Server.Tests;

public class AccountTests
{
    [Fact]
    public void Account_keeps_its_password_and_data_when_the_server_is_killed()
    {
        var (folder, folderAfterKill) = (Directory.CreateTempSubdirectory().FullName, Directory.CreateTempSubdirectory().FullName);
        var payment = new Payment { Account = "阿星", Secret = "secret", Uuid = -7, Product = 1001 };
        long uid;
        using (var test = new TestServer(folder))
        {
            var player = test.Connect();
            uid = player.LogIn("阿星").User.Uid;
            player.SendRequest<SCUserClientSave>(
                "user.client.save", new CSUserClientSave { Save = new ClientSave { ParkGuideViewedMaxId = { { 1, 7 } } } });
            test.Connect().SendRequest<PaymentReceipt>("host.payment.done", payment);
            foreach (var scene in new[] { "main", "park" }) player.JoinScene(scene);
            // Copy the files while the server is running, because a killed server leaves them in this state.
            foreach (var file in Directory.GetFiles(folder)) File.Copy(file, Path.Combine(folderAfterKill, Path.GetFileName(file)));
        }
        using (var test = new TestServer(folderAfterKill))
        {
            var other = test.Connect();
            var guess = new CSLogin { Version = 25, Account = "阿星", Password = "guess" };
            Assert.Equal("OEB-014", other.GetRequestError<SCLogin>("gateway.connector.login", guess));
            var forged = new Payment(payment) { Secret = "guess", Uuid = 8 };
            Assert.Equal("OBE-010", other.GetRequestError<PaymentReceipt>("host.payment.done", forged));
            // Report the same payment again. It must count only once.
            other.SendRequest<PaymentReceipt>("host.payment.done", payment);
            test.Connect(isOwn: false).SendRequest<PaymentReceipt>("host.payment.done", new Payment(payment) { Uuid = 9 });

            var player = test.Connect();
            var login = player.LogIn("阿星");
            Assert.Equal("park", login.SceneInfo.Scene.SceneType);
            var user = login.User;
            Assert.Equal(uid, user.Uid);
            Assert.Equal(300001, Assert.Single(user.Roles).Avatar);
            Assert.Equal(620, user.GetBalance(Money.Types.Type.GoldCoin));
            Assert.Equal(7, player.SendRequest<SCUserClientLoad>("user.client.load", new CSUserClientLoad()).Save.ParkGuideViewedMaxId[1]);
        }
    }

    [Fact]
    public void Player_can_replace_an_old_password_when_logging_in()
    {
        using var test = new TestServer();
        var uid = test.Connect().LogIn("阿星").User.Uid;
        var client = test.Connect();
        var login = new CSLogin { Version = 25, Account = "阿星", Password = "new" };
        Assert.Equal("OEB-014", client.GetRequestError<SCLogin>("gateway.connector.login", new CSLogin(login) { OldPassword = "guess" }));
        Assert.Equal(uid, client.SendRequest<SCLogin>("gateway.connector.login", new CSLogin(login) { OldPassword = "secret" }).User.Uid);
        Assert.Equal(uid, client.SendRequest<SCLogin>("gateway.connector.login", login).User.Uid);
        Assert.Equal("OEB-014", client.GetRequestError<SCLogin>("gateway.connector.login", new CSLogin(login) { Password = "secret" }));
    }

    [Fact]
    public void Old_password_is_rejected_after_the_owner_has_claimed_their_account()
    {
        using var test = new TestServer();
        var client = test.Connect();
        var login = new CSLogin { Version = 25, Account = "owner", Password = "shown elsewhere" };
        var uid = client.SendRequest<SCLogin>("gateway.connector.login", login).User.Uid;
        test.Park.Invoke(() => test.Park.Accounts.ResetSecret("owner", "own"));
        Assert.Equal("OEB-014", client.GetRequestError<SCLogin>("gateway.connector.login", login));
        Assert.Equal(uid, client.SendRequest<SCLogin>("gateway.connector.login", new CSLogin(login) { Password = "own" }).User.Uid);
    }

    /// <summary>Other parks may know the owner's saved passwords, so these aren't enough to log in as the owner.</summary>
    [Fact]
    public void Only_the_owners_own_game_can_log_in_as_the_owner()
    {
        using var test = new TestServer();
        test.Connect().LogIn("host", "older");
        var parkOwner = test.Park.Get<ParkOwner>();
        // The owner must be recognised even if the disk is full and new passwords can't be saved.
        test.Park.Accounts.GetFreeSpace = () => 0;
        test.Park.Invoke(
            () => parkOwner.IdentifyOwner(new Login("host", "home"), new Login("guest", "lasting"), new Login("host", "older")));
        var login = new CSLogin { Version = 25, Account = "host", Password = parkOwner.OwnerPassword };
        var uid = test.Connect().SendRequest<SCLogin>("gateway.connector.login", login).User.Uid;
        Assert.Equal(parkOwner.Account!.Uid, uid);
        foreach (var secret in new[] { "older", "home", "lasting" })
        {
            var thief = new CSLogin(login) { Password = secret, LastingAccount = "guest", LastingPassword = secret };
            Assert.NotEqual("", test.Connect().GetRequestError<SCLogin>("gateway.connector.login", thief));
        }
        // A new player can't enter, because the full disk has no room for their account.
        (login.Account, login.Password) = ("new", "new");
        Assert.Equal("OBE-507", test.Connect().GetRequestError<SCLogin>("gateway.connector.login", login));
    }

    [Fact]
    public void Nothing_is_saved_or_sent_when_a_transaction_fails()
    {
        using var test = new TestServer();
        var client = test.Connect();
        var uid = client.LogIn("阿星").User.Uid;
        var updates = client.RecordPushes<SCPlayerUpdate>("room.player.update");
        var player = test.Park.Find(uid)!;
        var wallet = test.Park.Get<Wallet>();

        Assert.Throws<InvalidOperationException>(() => test.Park.Invoke(() =>
        {
            Assert.True(wallet.TakePayment(player, 200));
            wallet.PushBelongings(player);
            throw new InvalidOperationException();
        }));
        test.Run(0.1);
        Assert.Empty(updates);
        Assert.Equal(500, player.Account.Gold);

        test.Park.Invoke(() =>
        {
            Assert.False(wallet.TakePayment(player, 501));
            Assert.True(wallet.TakePayment(player, 200));
            wallet.PushBelongings(player);
        });
        test.Run(0.1);
        Assert.Equal(300ul, Assert.Single(updates).Player.GoldCoin);
    }

    [Fact]
    public void Client_is_disconnected_when_its_player_logs_in_elsewhere()
    {
        using var test = new TestServer();
        var (first, second) = (test.Connect(), test.Connect());
        first.LogIn("阿星");
        first.LogIn("阿星");
        Assert.Equal(Platform.NetworkState.Connected, first.State);

        second.LogIn("阿星");
        test.Run(0.1);
        Assert.Equal(Platform.NetworkState.Disconnected, first.State);
        Assert.Single(test.Park.Players);

        second.SendRequest<SCLogin>("login.user.logout", new CSLogout());
        Assert.Equal("OBE-001", second.GetRequestError<SCLogin>("login.user.refresh", new CSLoginRefresh()));
    }

    [Theory]
    [InlineData("小明", "小明")]
    [InlineData("游客小明", "游客小明")]
    [InlineData("小　　　 明", "小 明")]
    [InlineData("小\u3164\u2800明", "小明")]
    [InlineData("游客1234", "阿星")]
    public void Player_keeps_a_name_that_they_chose_in_another_park(string nameFromElsewhere, string expectedName)
    {
        using var test = new TestServer();
        test.Connect().LogIn("阿星");
        var login = new CSLogin { Version = 25, Account = "阿星", Password = "secret", NickName = nameFromElsewhere };
        Assert.Equal(expectedName, test.Connect().SendRequest<SCLogin>("gateway.connector.login", login).User.NickName);
    }

    [Fact]
    public void Closing_an_account_frees_its_name_whatever_the_names_of_others()
    {
        using var test = new TestServer();
        var uid = test.Connect().LogIn("阿星").User.Uid;
        test.Connect().LogIn($"阿星 {uid}");
        test.Park.Invoke(() => test.Park.Accounts.CloseAccount(test.Park.Find(uid)!.Account));
        Assert.Null(test.Park.Accounts.FindAccount("阿星"));
    }

    [Fact]
    public void Returning_player_gets_a_number_if_someone_else_has_their_name_now()
    {
        using var test = new TestServer();
        var login = new CSLogin { Version = 25, Account = "1", Password = "secret", NickName = "小明" };
        var first = test.Connect();
        first.SendRequest<SCLogin>("gateway.connector.login", login);
        first.Link.Disconnect();
        test.Run(0.1);
        test.Time.Advance(TimeSpan.FromHours(2));
        test.Connect().LogIn("小明");
        login.NickName = "游客";
        Assert.Equal("小明2", test.Connect().SendRequest<SCLogin>("gateway.connector.login", login).User.NickName);
    }

    /// <param name="imitation">A name that looks like "Anna", with Cyrillic, full-width, mathematical or circled letters.</param>
    [Theory]
    [InlineData("anna")]
    [InlineData("\u0410nn\u0430")]
    [InlineData("\uFF21\uFF4E\uFF4E\uFF41")]
    [InlineData("\U0001D5A0\U0001D5C7\U0001D5C7\U0001D5BA")]
    [InlineData("\u24B6\u24DD\u24DD\u24D0")]
    public void Player_cannot_imitate_the_name_of_another_player_in_a_crowded_park(string imitation)
    {
        using var test = new TestServer();
        foreach (var name in Enumerable.Range(0, 61).Select(number => $"f{number}").Append("Anna")) test.Connect().LogIn(name);
        Assert.Equal(imitation + "2", test.Connect().LogIn(imitation).User.NickName);
    }

    [Fact]
    public void Login_fails_when_it_cannot_be_saved()
    {
        var folder = Directory.CreateTempSubdirectory();
        using (var test = new TestServer(folder.FullName))
        {
            using var disk = new SqliteConnection($"Data Source={Path.Combine(folder.FullName, "park.db")};Pooling=False");
            disk.Open();
            // Simulate a full disk, which makes the database cancel the whole transaction.
            RunSql("CREATE TRIGGER full BEFORE UPDATE ON accounts BEGIN SELECT RAISE(ROLLBACK, 'full'); END");
            var player = test.Connect();
            var login = new CSLogin { Version = 25, Account = "阿星", Password = "secret", NickName = "阿星" };
            Assert.Equal("OBE-500", player.GetRequestError<SCLogin>("gateway.connector.login", login));
            Assert.Equal("OBE-001", player.GetRequestError<SCLogin>("login.user.refresh", new CSLoginRefresh()));
            Assert.Empty(test.Park.Players);
            Assert.NotEmpty(test.Failures);
            test.Failures.Clear();

            RunSql("DROP TRIGGER full");
            Assert.Equal(500, player.LogIn("阿星").User.GetBalance(Money.Types.Type.GoldCoin));

            void RunSql(string text)
            {
                using var command = disk.CreateCommand();
                command.CommandText = text;
                command.ExecuteNonQuery();
            }
        }
        folder.Delete(recursive: true);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(8192, true)]
    [InlineData(0, false)]
    public void Damaged_account_file_is_replaced_by_the_last_backup(int offset, bool hasBackup)
    {
        var folder = Directory.CreateTempSubdirectory();
        var file = Path.Combine(folder.FullName, "park.db");
        for (var start = 0; start < 2; start++)
        {
            using var test = new TestServer(folder.FullName);
            test.Connect().LogIn("阿星");
        }
        if (!hasBackup) File.Delete(file + ".copy");
        var bytes = File.ReadAllBytes(file);
        bytes.AsSpan(offset, 6000).Fill(7);
        File.WriteAllBytes(file, bytes);
        File.WriteAllText(file + ".damaged", "an earlier one");

        using (var test = new TestServer(folder.FullName))
        {
            var owner = test.Park.Get<ParkOwner>();
            test.Park.Invoke(() => owner.IdentifyOwner(new Login("阿星", "secret"), new Login("1", "secret")));
            // Only the owner is told, even if a guest logs in first.
            test.Connect().LogIn("小月");
            var player = test.Connect();
            var messages = player.RecordPushes<SCGameMsgPush>("game.msg.push");
            // If the account is lost, this login creates a new one without a character.
            var login = new CSLogin { Version = 25, Account = "阿星", Password = owner.OwnerPassword, NickName = "阿星" };
            Assert.Equal(hasBackup ? 1 : 0, player.SendRequest<SCLogin>("gateway.connector.login", login).User.Roles.Count);
            player.JoinScene();
            test.Run(5);
            Assert.Contains(file + ".damaged2", Assert.Single(messages).Content);
            Assert.Equal(bytes, File.ReadAllBytes(file + ".damaged2"));
        }
        folder.Delete(recursive: true);
    }

    [Theory]
    [InlineData("gone")]
    [InlineData("empty")]
    [InlineData("without accounts")]
    [InlineData("another program's")]
    [InlineData("damaged, as is the last copy")]
    public void Accounts_are_restored_from_a_backup_however_they_were_lost(string how)
    {
        var folder = Directory.CreateTempSubdirectory();
        var file = Path.Combine(folder.FullName, "park.db");
        for (var start = 0; start < 4; start++)
        {
            using (var test = new TestServer(folder.FullName)) test.Connect().LogIn("阿星");
            foreach (var copy in folder.GetFiles("*.copy*")) copy.LastWriteTime -= TimeSpan.FromDays(4);
        }
        // There are three backups: one from the last start, and two older ones.
        Assert.Equal(3, folder.GetFiles("*.copy*").Length);
        if (how == "gone") File.Delete(file);
        else File.WriteAllBytes(file, how == "empty" ? [] : new byte[100]);
        if (how == "without accounts")
        {
            using var other = new TestServer(folder.CreateSubdirectory("other").FullName);
            File.Copy(Path.Combine(folder.FullName, "other", "park.db"), file, overwrite: true);
        }
        if (how == "another program's")
        {
            File.Delete(file);
            using var other = new SqliteConnection($"Data Source={file};Pooling=False");
            other.Open();
            using var command = other.CreateCommand();
            command.CommandText = "CREATE TABLE songs (name TEXT)";
            command.ExecuteNonQuery();
        }
        if (how.StartsWith("damaged", StringComparison.Ordinal)) File.WriteAllBytes(file + ".copy", new byte[100]);

        for (var start = 0; start < 2; start++)
        {
            using var test = new TestServer(folder.FullName);
            Assert.Equal(start == 0, test.Park.Accounts.StorageReport is not null);
            Assert.NotNull(test.Park.Accounts.FindAccount("阿星"));
        }
        folder.Delete(recursive: true);
    }

    [Fact]
    public void Owner_is_not_warned_of_lost_accounts_after_a_failed_first_start()
    {
        var folder = Directory.CreateTempSubdirectory();
        // A folder with this name makes the database fail, as on a full disk.
        var obstacle = folder.CreateSubdirectory("park.db-journal");
        Assert.Throws<IOException>(() => new AccountStore(folder.FullName));
        obstacle.Delete();
        using (var store = new AccountStore(folder.FullName)) Assert.Null(store.StorageReport);
        folder.Delete(recursive: true);
    }

    /// <param name="hasFileId">Whether the server has saved an id beside the owner's park file. Earlier versions of the game
    /// didn't.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Owner_is_told_where_their_old_park_is_kept_when_they_replace_its_file(bool hasFileId)
    {
        var folder = Directory.CreateTempSubdirectory();
        var (file, other) = (Path.Combine(folder.FullName, "park.db"), folder.CreateSubdirectory("other").FullName);
        using (var test = new TestServer(other))
            foreach (var name in new[] { "阿星", "小岛" }) test.Connect().LogIn(name);
        using (var test = new TestServer(folder.FullName)) test.Connect().LogIn("小李");
        if (!hasFileId) File.Delete(file + ".start");
        for (var holiday = 0; holiday < 2; holiday++)
        {
            File.Copy(Path.Combine(other, "park.db"), file, overwrite: true);
            string own;
            using (var test = new TestServer(folder.FullName))
                own = folder.GetFiles("park.db.*")
                    .Single(savedPark => test.Park.Accounts.StorageReport!.Contains($"{savedPark.FullName}\n")).FullName;
            File.Copy(own, file, overwrite: true);
            using (var test = new TestServer(folder.FullName)) Assert.NotNull(test.Park.Accounts.FindAccount("小李"));
        }
        folder.Delete(recursive: true);
    }

    /// <summary>The server saves an id beside the park file, so that it notices when the file is replaced.</summary>
    /// <param name="length">The length of the damaged id in bytes, all of which are zero.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(sizeof(int))]
    public void Park_keeps_its_players_when_a_power_cut_erases_the_id_of_its_file(int length)
    {
        var (folder, later) = (Directory.CreateTempSubdirectory(), Directory.CreateTempSubdirectory());
        using (var test = new TestServer(folder.FullName)) test.Connect().LogIn("阿星");
        using (var test = new TestServer(folder.FullName))
        {
            test.Connect().LogIn("小屿");
            foreach (var file in folder.GetFiles()) file.CopyTo(Path.Combine(later.FullName, file.Name));
        }
        File.WriteAllBytes(Path.Combine(later.FullName, "park.db.start"), new byte[length]);
        using (var test = new TestServer(later.FullName))
        {
            Assert.All(["阿星", "小屿"], name => Assert.NotNull(test.Park.Accounts.FindAccount(name)));
            Assert.Null(test.Park.Accounts.StorageReport);
        }
        folder.Delete(recursive: true);
        later.Delete(recursive: true);
    }

    /// <summary>When the game is killed, it leaves a log of changes beside the park file.</summary>
    /// <param name="isBackup">Whether the new file is a backup of the same park, or comes from another computer.</param>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void New_park_file_is_not_mixed_with_changes_to_the_old_one(bool isBackup)
    {
        var folder = Directory.CreateTempSubdirectory();
        var file = "park.db.copy";
        if (!isBackup)
        {
            using (var test = new TestServer(folder.FullName)) test.Connect().LogIn("阿星");
            File.Move(Path.Combine(folder.FullName, "park.db"), Path.Combine(folder.FullName, file = "elsewhere.db"));
            foreach (var other in folder.GetFiles("park.db*")) other.Delete();
        }
        foreach (var name in new[] { isBackup ? "阿星" : "小岛", "小屿" }) PlayUntilKilled(name);
        File.Copy(Path.Combine(folder.FullName, file), Path.Combine(folder.FullName, "park.db"), overwrite: true);
        PlayUntilKilled("小帆");
        for (var start = 0; start < 2; start++)
        {
            using (var test = new TestServer(folder.FullName))
            {
                Assert.Equal(
                    [true, false, true], new[] { "阿星", "小屿", "小帆" }.Select(name => test.Park.Accounts.FindAccount(name) is not null));
                Assert.Equal(start > 0, test.Park.Accounts.StorageReport is not null);
            }
            // Damage the new file. Its own backup must be restored, not a backup of the previous park.
            File.WriteAllBytes(Path.Combine(folder.FullName, "park.db"), new byte[100]);
        }
        folder.Delete(recursive: true);

        void PlayUntilKilled(string name)
        {
            var later = Directory.CreateTempSubdirectory();
            using (var test = new TestServer(folder.FullName))
            {
                test.Connect().LogIn(name);
                foreach (var file in folder.GetFiles()) file.CopyTo(Path.Combine(later.FullName, file.Name));
            }
            folder.Delete(recursive: true);
            folder = later;
        }
    }
}
