using DefProto;
using Google.Protobuf.Collections;
using Couple = DefProto.Player.Types.Couple;

namespace Server;

/// <summary>
/// Updates saves from older versions, in which a resident could have several uids. All data is moved to the resident's permanent uid.
/// </summary>
internal sealed class ResidentUidMigration(AccountStore accounts)
{
    private const string DoneKind = "residents have one number";
    private const long FirstOldUid = 900_000;
    private const long LastOldUid = 999_999;
    private const long FirstPostedUid = 990_001;

    /// <summary>In earlier versions, this many residents got new uids each time the park opened.</summary>
    private const int StrollingResidentCount = 12;
    private static readonly string[] PostedResidents = ["小浪", "阿海", "方方", "圆圆"];

    public void MigrateOnce()
    {
        if (accounts.Load<Mark>(AccountStore.ParkUid, DoneKind) is not null) return;
        accounts.Save(AccountStore.ParkUid, DoneKind, new Mark());
        // Start with the couples, because they are saved with the resident's name, not just the uid.
        foreach (var (uid, _) in accounts.FindSaves("couple").Where(save => !IsOldUid(save.Uid))) MigrateCouple(uid);
        foreach (var (uid, kind) in accounts.FindSaves("dog with ")) MigrateDog(uid, kind);
        foreach (var (uid, _) in accounts.FindSaves("blocked").Where(save => !IsOldUid(save.Uid))) MigrateBlockedPlayers(uid);
        foreach (var (uid, _) in accounts.FindSaves("partner gifts")) MigratePartnerGifts(uid);
        foreach (var (_, kind) in accounts.FindSaves("ranked season").Concat(accounts.FindSaves("last ranked season")))
            MigrateRankedSeason(kind);
        MigrateWishes();
    }

    private static bool IsOldUid(long uid) => uid is > FirstOldUid and <= LastOldUid;

    /// <summary>Converts a resident's old uid to the permanent one. If the resident can't be identified, the old one is returned.</summary>
    private static long GetPermanentUid(long uid, string? name = null)
    {
        if (!IsOldUid(uid)) return uid;
        var index = Array.FindIndex(ResidentProfile.All, profile => profile.Name == name);
        if (index < 0 && uid < FirstPostedUid) index = (int)((uid - FirstOldUid - 1) % StrollingResidentCount);
        else if (index < 0 && uid - FirstPostedUid < PostedResidents.Length)
            index = Array.FindIndex(ResidentProfile.All, profile => profile.Name == PostedResidents[uid - FirstPostedUid]);
        return index < 0 ? uid : Residents.FirstUid + index;
    }

    /// <summary>Moves the data of a couple, including their dog and lucky bag, to the resident's permanent uid.</summary>
    private void MigrateCouple(long playerUid)
    {
        if (accounts.Load<Couple>(playerUid, "couple") is not { } couple || !IsOldUid(couple.Uid)) return;
        var (oldUid, newUid) = (couple.Uid, GetPermanentUid(couple.Uid, couple.NickName));
        if (accounts.Load<Couple>(oldUid, "couple") is { } own && own.Uid == playerUid) accounts.Save(newUid, "couple", own);
        (couple.Uid, couple.Account) = (newUid, ResidentFriends.AccountPrefix + couple.NickName);
        accounts.Save(playerUid, "couple", couple);
        // Move the couple's current dog first, because only one dog per couple can be moved.
        MigrateDog(playerUid, $"dog with {oldUid}");
        if (accounts.Load<SCBlindboxState>(playerUid, "lucky bag") is not { } bags) return;
        MoveEntry(bags.BoxAmount, oldUid, newUid);
        MoveEntry(bags.BoxDetail, oldUid, newUid);
        accounts.Save(playerUid, "lucky bag", bags);
    }

    /// <summary>Saves a couple's dog under the resident's permanent uid, unless a dog is already saved there.</summary>
    private void MigrateDog(long playerUid, string saveKind)
    {
        var oldUid = long.Parse(saveKind["dog with ".Length..]);
        if (!IsOldUid(oldUid) || accounts.Load<SCPetHouseInfoPush>(playerUid, saveKind) is not { } info) return;
        var newUid = GetPermanentUid(oldUid, info.OwnerName.LastOrDefault());
        if (newUid == oldUid || accounts.Load<SCPetHouseInfoPush>(playerUid, $"dog with {newUid}") is not null) return;
        MoveEntry(info.Training, oldUid, newUid);
        MoveEntry(info.WalkiesAddedFeel, oldUid, newUid);
        accounts.Save(playerUid, $"dog with {newUid}", info);
        if (accounts.Load<DogDiary>(playerUid, $"diary with {oldUid}") is not { } diary) return;
        if (diary.Stroked.Remove(oldUid, out var mood)) diary.Stroked[newUid] = mood;
        accounts.Save(playerUid, $"diary with {newUid}", diary);
    }

    private void MigrateBlockedPlayers(long playerUid)
    {
        if (accounts.Load<BlackList>(playerUid, "blocked") is not { } lists || !lists.BanList.Any(IsOldUid)) return;
        var blocked = lists.BanList.Select(blockedUid => GetPermanentUid(blockedUid)).Distinct().ToList();
        lists.BanList.Clear();
        lists.BanList.Add(blocked);
        accounts.Save(playerUid, "blocked", lists);
        foreach (var blockedUid in blocked.Where(ResidentFriends.IsResident))
        {
            var own = accounts.Load<BlackList>(blockedUid, "blocked") ?? new BlackList { Type = lists.Type };
            if (!own.ByOtherBanList.Contains(playerUid)) own.ByOtherBanList.Add(playerUid);
            accounts.Save(blockedUid, "blocked", own);
        }
    }

    private void MigratePartnerGifts(long playerUid)
    {
        var gifts = accounts.Load<List<PartnerGift>>(playerUid, "partner gifts")!;
        foreach (var gift in gifts) gift.Target = GetPermanentUid(gift.Target);
        accounts.Save(playerUid, "partner gifts", gifts);
    }

    /// <summary>Moves ranked results to the residents' permanent uids, and adds up the results of the same pair.</summary>
    private void MigrateRankedSeason(string saveKind)
    {
        var season = accounts.Load<RankedSeason>(AccountStore.ParkUid, saveKind)!;
        foreach (var pair in season.Pairs.FindAll(pair => pair.Uids.Any(IsOldUid)))
        {
            var oldUids = pair.Uids;
            pair.Uids = [.. oldUids.Select((uid, index) => GetPermanentUid(uid, pair.Names.ElementAtOrDefault(index)))];
            MigrateTickets(oldUids, pair.Uids);
            if (season.Pairs.Find(other => other != pair && other.ConsistsOf(pair.Uids[0], pair.Uids[1])) is not { } known) continue;
            season.Pairs.Remove(pair);
            (known.Score, known.Wins, known.Losses) = (known.Score + pair.Score, known.Wins + pair.Wins, known.Losses + pair.Losses);
            known.Rewarded = Math.Max(known.Rewarded, pair.Rewarded);
            known.Records = [.. pair.Records, .. known.Records];
        }
        accounts.Save(AccountStore.ParkUid, saveKind, season);
    }

    private void MigrateTickets(long[] oldUids, long[] newUids)
    {
        static string KindOf(long[] pair) => $"tickets with {pair.Max()}";
        if (oldUids.SequenceEqual(newUids) || accounts.Load<SCGameScratchCardsBagPush>(oldUids.Min(), KindOf(oldUids)) is not { } bag)
            return;
        accounts.Save(oldUids.Min(), KindOf(oldUids), new SCGameScratchCardsBagPush());
        var known = accounts.Load<SCGameScratchCardsBagPush>(newUids.Min(), KindOf(newUids)) ?? new SCGameScratchCardsBagPush();
        foreach (var card in bag.Cards)
        {
            while (known.Cards.Any(other => other.Uuid == card.Uuid)) card.Uuid++;
            known.Cards.Add(card);
        }
        accounts.Save(newUids.Min(), KindOf(newUids), known);
    }

    private void MigrateWishes()
    {
        if (accounts.Load<SCWishTreeList>(AccountStore.ParkUid, "wishes") is not { } wishes) return;
        foreach (var author in wishes.SimpleEntries.SelectMany(wish => wish.PlayerData))
            author.Id = GetPermanentUid(author.Id, author.Name);
        accounts.Save(AccountStore.ParkUid, "wishes", wishes);
    }

    private static void MoveEntry<T>(MapField<long, T> map, long oldUid, long newUid)
    {
        if (!map.TryGetValue(oldUid, out var value)) return;
        map.Remove(oldUid);
        map[newUid] = value;
    }

    /// <summary>Marks a park whose saves have been migrated, so that this happens only once.</summary>
    private sealed class Mark;
}
