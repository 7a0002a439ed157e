/*
 * Checks that records saved under a resident's former uids end up under the current one when the
 * server starts. A first server creates the database and SaveOldData fills it with old records.
 * The marker of the finished conversion is then deleted straight from the file, and two more
 * servers start on the same folder. After each start, the same expectations must hold, which
 * covers both the conversion and its being done only once.
 */
using DefProto;
using Microsoft.Data.Sqlite;
using Couple = DefProto.Player.Types.Couple;

namespace Server.Tests;

public sealed class ResidentUidMigrationTests
{
    /// <summary>
    /// The current uids that the old numbers 990001 and 900002 must turn into.
    /// </summary>
    private const long YuanUid = 800_023;
    private const long FuUid = 800_002;

    /// <summary>In earlier versions, a resident could have several uids.</summary>
    [Fact]
    public void Player_keeps_everything_they_share_with_a_resident_who_had_several_uids()
    {
        // All three servers use this folder, so each one finds what the previous one stored.
        var folder = Directory.CreateTempSubdirectory();
        long anna;
        using (var test = new TestServer(folder.FullName))
        {
            var player = test.Connect();
            player.LogIn("Anna");
            anna = test.Park.Players.Single().Uid;
            test.Park.Invoke(() => SaveOldData(test.Park.Accounts, anna));
        }
        // The file is opened only after the first server has been disposed. Without pooling,
        // disposing the connection closes the file, so it is not held open when the next server
        // starts or the folder is deleted.
        using (var file = new SqliteConnection($"Data Source={Path.Combine(folder.FullName, "park.db")};Pooling=False"))
        {
            file.Open();
            var command = file.CreateCommand();
            command.CommandText = "DELETE FROM saves WHERE kind = 'residents have one number'";
            // Exactly one marker must have been there. If none were deleted, the next start would
            // not prove that a conversion took place.
            Assert.Equal(1, command.ExecuteNonQuery());
        }
        // Start the server twice, because the second start must not change the data again.
        for (var start = 0; start < 2; start++)
        {
            using var test = new TestServer(folder.FullName);
            var accounts = test.Park.Accounts;
            // A missing marriage yields zero and null, which differs from the expected pair and
            // fails with a readable message.
            Assert.Equal(
                (YuanUid, "resident:圆圆"), accounts.Load<Couple>(anna, "couple") is { } couple ? (couple.Uid, couple.Account) : default);
            // The resident's own record must have moved too, as it was saved under the old uid as
            // its key.
            Assert.Equal(anna, accounts.Load<Couple>(YuanUid, "couple")!.Uid);
            Assert.Equal(1, accounts.Load<SCBlindboxState>(anna, "lucky bag")!.BoxAmount[YuanUid]);
            // Two dogs compete for the same new key. The one kept under the uid of the current
            // marriage wins over the one saved under 900011.
            Assert.Equal("豆豆", accounts.Load<SCPetHouseInfoPush>(anna, $"dog with {YuanUid}")!.Pet.Name);
            Assert.Equal(3, accounts.Load<DogDiary>(anna, $"diary with {YuanUid}")!.Stroked[YuanUid]);
            var pair = Assert.Single(accounts.Load<RankedSeason>(AccountStore.ParkUid, "ranked season 7")!.Pairs);
            // Two entries for the same couple become one. Scores and wins are added, 30 + 12 = 42
            // and 3 + 1 = 4, but the rewarded value stays at the larger 3 instead of becoming 4.
            Assert.Equal((30 + 12, 4, 3), (pair.Score, pair.Wins, pair.Rewarded));
            // Both old bags hold a card numbered 5. Merging keeps both cards, and one gets the
            // number 6 so that the numbers stay unique.
            Assert.Equal(
                [5, 6], accounts.Load<SCGameScratchCardsBagPush>(anna, $"tickets with {YuanUid}")!.Cards.Select(card => card.Uuid));
            Assert.Equal([FuUid], accounts.Load<BlackList>(anna, "blocked")!.BanList);
            // SaveOldData writes only Anna's side of the block, so this entry on the resident's
            // side has to come from the conversion.
            Assert.Equal([anna], accounts.Load<BlackList>(FuUid, "blocked")!.ByOtherBanList);
            var wish = accounts.Load<SCWishTreeList>(AccountStore.ParkUid, "wishes")!.SimpleEntries.Single();
            Assert.Equal([anna, YuanUid], wish.PlayerData.Select(one => one.Id));
        }
        folder.Delete(recursive: true);
    }

    private static void SaveOldData(AccountStore accounts, long playerUid)
    {
        // The married uid. The records below use it both as an account key and inside keys and
        // values, since each of these places has to be converted.
        const long oldUid = 990_001;
        accounts.Save(playerUid, "couple", new Couple { Uid = oldUid, NickName = "圆圆", Account = $"resident {oldUid}" });
        accounts.Save(oldUid, "couple", new Couple { Uid = playerUid, NickName = "Anna", Account = "Anna" });
        accounts.Save(playerUid, "lucky bag", new SCBlindboxState { BoxAmount = { { playerUid, 0 }, { oldUid, 1 } } });
        // Anna has another dog from an earlier marriage to the same resident.
        accounts.Save(playerUid, "dog with 900011", new SCPetHouseInfoPush { Pet = new Pet { Name = "旺旺" }, OwnerName = { "Anna", "圆圆" } });
        accounts.Save(
            playerUid, $"dog with {oldUid}", new SCPetHouseInfoPush { Pet = new Pet { Name = "豆豆" }, OwnerName = { "Anna", "圆圆" } });
        accounts.Save(playerUid, $"diary with {oldUid}", new DogDiary { Stroked = { [playerUid] = 1, [oldUid] = 3 } });
        accounts.Save(AccountStore.ParkUid, "ranked season 7", new RankedSeason
        {
            Id = 7,
            Pairs =
            [
                new RankedPair { Uids = [playerUid, YuanUid], Names = ["Anna", "圆圆"], Score = 30, Wins = 3, Rewarded = 3 },
                new RankedPair { Uids = [playerUid, oldUid], Names = ["Anna", "圆圆"], Score = 12, Wins = 1, Rewarded = 1 },
            ],
        });
        // Giving both bags the same card number forces the clash that the merge must resolve.
        foreach (var uid in (long[])[YuanUid, oldUid])
            accounts.Save(
                playerUid, $"tickets with {uid}", new SCGameScratchCardsBagPush { Cards = { new Scratch.Types.Card { Uuid = 5 } } });
        accounts.Save(playerUid, "blocked", new BlackList { BanList = { 900_002 } });
        accounts.Save(AccountStore.ParkUid, "wishes", new SCWishTreeList
        {
            SimpleEntries = { new WishTree.Types.Entry { PlayerData =
            {
                new WishTree.Types.PlayerData { Id = playerUid, Name = "Anna" }, new WishTree.Types.PlayerData { Id = oldUid, Name = "圆圆" },
            } } },
        });
    }
}
