using DefProto;
using Google.Protobuf.Collections;
using Couple = DefProto.Player.Types.Couple;

namespace Server;

/// <summary>
/// In older parks a resident had one number in letters, and others wherever they were met, which changed when a park closed. What players
/// own with them under those goes over to the one person, once.
/// </summary>
internal sealed class ResidentUidMigration(AccountStore accounts)
{
    private const string Done = "residents have one number";
    private const long First = 900_000;
    private const long Last = 999_999;
    private const long FirstPosted = 990_001;

    /// <summary>Who came to the park with which number: these by turns, in each park, and these once.</summary>
    private const int Neighbours = 12;
    private static readonly string[] Posted = ["小浪", "阿海", "方方", "圆圆"];

    public void Run()
    {
        if (accounts.Load<Mark>(AccountStore.Park, Done) is not null) return;
        accounts.Save(AccountStore.Park, Done, new Mark());
        // Whoever has a partner tells by what name they know them, which is surer than any number.
        foreach (var (uid, _) in accounts.FindSaves("couple").Where(save => !IsOld(save.Uid))) BringCouple(uid);
        foreach (var (uid, kind) in accounts.FindSaves("dog with ")) BringDog(uid, kind);
        foreach (var (uid, _) in accounts.FindSaves("blocked").Where(save => !IsOld(save.Uid))) BringBlocked(uid);
        foreach (var (uid, _) in accounts.FindSaves("partner gifts")) BringGifts(uid);
        foreach (var (_, kind) in accounts.FindSaves("ranked season").Concat(accounts.FindSaves("last ranked season"))) BringSeason(kind);
        BringWishes();
    }

    private static bool IsOld(long uid) => uid is > First and <= Last;

    /// <summary>The number that somebody has for good; whoever can't be told any more keeps theirs.</summary>
    private static long NumberOf(long uid, string? name = null)
    {
        if (!IsOld(uid)) return uid;
        var place = Array.FindIndex(ResidentProfile.All, profile => profile.Name == name);
        if (place < 0 && uid < FirstPosted) place = (int)((uid - First - 1) % Neighbours);
        else if (place < 0 && uid - FirstPosted < Posted.Length)
            place = Array.FindIndex(ResidentProfile.All, profile => profile.Name == Posted[uid - FirstPosted]);
        return place < 0 ? uid : Residents.FirstUid + place;
    }

    /// <summary>A couple with their dog and their lucky bag, which are kept under the player.</summary>
    private void BringCouple(long uid)
    {
        if (accounts.Load<Couple>(uid, "couple") is not { } couple || !IsOld(couple.Uid)) return;
        var (before, now) = (couple.Uid, NumberOf(couple.Uid, couple.NickName));
        if (accounts.Load<Couple>(before, "couple") is { } own && own.Uid == uid) accounts.Save(now, "couple", own);
        (couple.Uid, couple.Account) = (now, ResidentFriends.AccountStart + couple.NickName);
        accounts.Save(uid, "couple", couple);
        // Before any that they had with the same person in an earlier marriage.
        BringDog(uid, $"dog with {before}");
        if (accounts.Load<SCBlindboxState>(uid, "lucky bag") is not { } bags) return;
        Rename(bags.BoxAmount, before, now);
        Rename(bags.BoxDetail, before, now);
        accounts.Save(uid, "lucky bag", bags);
    }

    /// <summary>Of two dogs with the same person the one stays that is brought first; the other one's things lie where they were.</summary>
    private void BringDog(long uid, string kind)
    {
        var before = long.Parse(kind["dog with ".Length..]);
        if (!IsOld(before) || accounts.Load<SCPetHouseInfoPush>(uid, kind) is not { } info) return;
        var now = NumberOf(before, info.OwnerName.LastOrDefault());
        if (now == before || accounts.Load<SCPetHouseInfoPush>(uid, $"dog with {now}") is not null) return;
        Rename(info.Training, before, now);
        Rename(info.WalkiesAddedFeel, before, now);
        accounts.Save(uid, $"dog with {now}", info);
        if (accounts.Load<DogDiary>(uid, $"diary with {before}") is not { } diary) return;
        if (diary.Stroked.Remove(before, out var mood)) diary.Stroked[now] = mood;
        accounts.Save(uid, $"diary with {now}", diary);
    }

    private void BringBlocked(long uid)
    {
        if (accounts.Load<BlackList>(uid, "blocked") is not { } lists || !lists.BanList.Any(IsOld)) return;
        var blocked = lists.BanList.Select(one => NumberOf(one)).Distinct().ToList();
        lists.BanList.Clear();
        lists.BanList.Add(blocked);
        accounts.Save(uid, "blocked", lists);
        foreach (var one in blocked.Where(ResidentFriends.IsResident))
        {
            var own = accounts.Load<BlackList>(one, "blocked") ?? new BlackList { Type = lists.Type };
            if (!own.ByOtherBanList.Contains(uid)) own.ByOtherBanList.Add(uid);
            accounts.Save(one, "blocked", own);
        }
    }

    private void BringGifts(long uid)
    {
        var gifts = accounts.Load<List<PartnerGift>>(uid, "partner gifts")!;
        foreach (var gift in gifts) gift.Target = NumberOf(gift.Target);
        accounts.Save(uid, "partner gifts", gifts);
    }

    /// <summary>Who has played with the same person under two numbers has earned all of it with them.</summary>
    private void BringSeason(string kind)
    {
        var season = accounts.Load<RankedSeason>(AccountStore.Park, kind)!;
        foreach (var pair in season.Pairs.FindAll(pair => pair.Uids.Any(IsOld)))
        {
            var before = pair.Uids;
            pair.Uids = [.. before.Select((uid, index) => NumberOf(uid, pair.Names.ElementAtOrDefault(index)))];
            BringTickets(before, pair.Uids);
            if (season.Pairs.Find(other => other != pair && other.Is(pair.Uids[0], pair.Uids[1])) is not { } known) continue;
            season.Pairs.Remove(pair);
            (known.Score, known.Wins, known.Losses) = (known.Score + pair.Score, known.Wins + pair.Wins, known.Losses + pair.Losses);
            known.Rewarded = Math.Max(known.Rewarded, pair.Rewarded);
            known.Records = [.. pair.Records, .. known.Records];
        }
        accounts.Save(AccountStore.Park, kind, season);
    }

    private void BringTickets(long[] before, long[] now)
    {
        static string KindOf(long[] pair) => $"tickets with {pair.Max()}";
        if (before.SequenceEqual(now) || accounts.Load<SCGameScratchCardsBagPush>(before.Min(), KindOf(before)) is not { } bag) return;
        accounts.Save(before.Min(), KindOf(before), new SCGameScratchCardsBagPush());
        var known = accounts.Load<SCGameScratchCardsBagPush>(now.Min(), KindOf(now)) ?? new SCGameScratchCardsBagPush();
        foreach (var card in bag.Cards)
        {
            while (known.Cards.Any(other => other.Uuid == card.Uuid)) card.Uuid++;
            known.Cards.Add(card);
        }
        accounts.Save(now.Min(), KindOf(now), known);
    }

    private void BringWishes()
    {
        if (accounts.Load<SCWishTreeList>(AccountStore.Park, "wishes") is not { } wishes) return;
        foreach (var one in wishes.SimpleEntries.SelectMany(wish => wish.PlayerData)) one.Id = NumberOf(one.Id, one.Name);
        accounts.Save(AccountStore.Park, "wishes", wishes);
    }

    private static void Rename<T>(MapField<long, T> map, long before, long now)
    {
        if (!map.TryGetValue(before, out var kept)) return;
        map.Remove(before);
        map[now] = kept;
    }

    /// <summary>It has been done here.</summary>
    private sealed class Mark;
}
