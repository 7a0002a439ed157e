using DefProto;
using Tables;
using Couple = DefProto.Player.Types.Couple;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>The couples' dogs: who lives where, and who is told what. A home is kept between runs.</summary>
public sealed partial class DogHomes : Feature, IOccupation
{
    /// <summary>The kind of scene that is a dog's home.</summary>
    internal const string SceneType = "pet_home";

    private const double Most = 100;
    private static readonly TimeSpan StepTime = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan NewsTime = TimeSpan.FromMinutes(1);

    /// <summary>So long the other one waits for whoever gives the dog a lesson, and may have fallen asleep.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(5);
    private static readonly Refusal NoDog = new("OBE-520", "there is no dog");
    private static readonly Refusal IsBusy = new("OBE-521", "the dog is busy");
    private static readonly Refusal NotNow = new("OBE-522", "that can't be done now");

    private readonly Dictionary<(long, long), DogHome> homes = [];

    /// <summary>The homes whose dog is out for a walk, by the uid of the player walking it.</summary>
    private readonly Dictionary<long, DogHome> walks = [];

    private readonly TablePetConfig config;

    public DogHomes(ParkServer server) : base(server)
    {
        config = server.Tables.Get<TablePetConfig>()?.Rows.FirstOrDefault() ?? new TablePetConfig();
        server.Clock.Every(StepTime, () => homes.Values, Live);
        server.Clock.Every(TimeSpan.FromMinutes(1), () => homes.Values, Stroll);
    }

    /// <summary>The room that a player may enter: their own home's, and no other.</summary>
    internal Scene Open(Player player)
    {
        var home = HomeOf(player);
        return home.Room ??= Server.Get<Scenes>().Open(SceneType);
    }

    /// <summary>The dog of a player and their partner, as it is now; none while they have none.</summary>
    internal Pet? DogOf(Player owner)
    {
        var home = HomeOf(owner);
        Grow(home);
        return home.Dog;
    }

    internal static bool IsHungry(Pet dog) => dog.FoodValue <= Weak;

    /// <summary>Tells a player of the dog that is theirs now, if any.</summary>
    internal void Show(Player player) => player.Push("room.pet_house.info_push", HomeOf(player).Info);

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident) return;
        var home = HomeOf(player);
        if (scene == home.Room)
        {
            if (WalkOf(player) is { } walk) EndWalk(walk);
            if (!scene.Players.Any(other => other != player && other is not Resident))
            {
                // The dog waits in the middle of the room for whoever comes home.
                home.Info.PetPos = new Vector2();
                home.BusyUntil = Server.Clock.Now;
            }
            BringPartner(home, player);
            SaveAndPush(home);
            if (home.Info.SubModel == SubModelType.SmtBathe) player.Push("room.pet_house.bathe_push", home.Bath);
            if (home.Dog is null) ShowCandidates(home);
        }
        else if (home.Dog is not null)
        {
            Grow(home);
            player.Push("room.pet_house.info_push", home.Info);
        }
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        // The two may have parted meanwhile.
        if (player is Resident || homes.Values.FirstOrDefault(home => home.Room == scene) is not { } home) return;
        if (home.Adoption is not null)
        {
            home.Adoption = null;
            Find(home.PartnerOf(player.Uid))?.Push(
                "room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = PetHouse.Types.AdoptType.AtCancel });
        }
        if (!scene.Players.Any(other => other != player && other is not Resident) && home.Companion is { } companion)
        {
            home.Companion = null;
            Server.Get<Scenes>().Leave(companion);
        }
        LetGo(home, player.Uid);
    }

    public override void OnLogout(Player player)
    {
        if (WalkOf(player) is { } home) EndWalk(home);
    }

    public override void OnClosed(Scene scene)
    {
        foreach (var home in homes.Values)
            if (home.Room == scene) home.Room = null;
    }

    internal override bool MayHear(Player player, string room) => HomeOf(player).Info.ChannelId == room;

    /// <summary>Ends what somebody has begun who goes away.</summary>
    private void LetGo(DogHome home, long uid)
    {
        var info = home.Info;
        var isOver = false;
        if (info.SubModel == SubModelType.SmtBathe && info.SubModelUid == uid) TryFinish(home);
        if (info.Model != PetModel.PmNormal && info.ModelUid == uid)
        {
            // Both play with the dog; only a lesson is somebody's own.
            if (info.Model == PetModel.PmInteractive && home.Room?.Players.Any(player => player.Uid == home.PartnerOf(uid)) == true)
                info.ModelUid = home.PartnerOf(uid);
            else
                (info.Model, isOver) = (PetModel.PmNormal, true);
        }
        if (info.SubModel is not (SubModelType.SmtNone or SubModelType.SmtWalkies) && info.SubModelUid == uid)
            (info.SubModel, isOver) = (SubModelType.SmtNone, true);
        if (isOver) SaveAndPush(home);
    }

    private Player? Find(long uid) => Server.Find(uid);

    private DogHome HomeOf(Player player)
    {
        var couple = Server.Accounts.Load<Couple>(player.Uid, "couple");
        var partner = couple?.Uid ?? 0;
        var key = partner == 0 ? (player.Uid, 0L) : (Math.Min(player.Uid, partner), Math.Max(player.Uid, partner));
        if (!homes.TryGetValue(key, out var home)) homes[key] = home = Load(key);
        home.Info.OwnerName.Clear();
        home.Info.OwnerName.Add(NameOf(key.Item1, couple));
        if (key.Item2 != 0) home.Info.OwnerName.Add(NameOf(key.Item2, couple));
        return home;
    }

    private string NameOf(long uid, Couple? couple) =>
        Server.Accounts.Find(uid)?.User is { } user ? user.Roles.FirstOrDefault()?.NickName ?? user.NickName : couple?.NickName ?? "";

    private DogHome Load((long Owner, long Partner) key)
    {
        var info = Server.Accounts.Load<SCPetHouseInfoPush>(key.Owner, $"dog with {key.Partner}") ?? new SCPetHouseInfoPush();
        // Whatever was going on when the server stopped is over.
        (info.Model, info.SubModel, info.ChannelId) = (PetModel.PmNormal, SubModelType.SmtNone, Guid.NewGuid().ToString("N"));
        info.StateConfig = new PetHouse.Types.StateConfig
        {
            FoodPerHour = config.FoodDecayRate, CleanPerHour = config.CleanDecayRate, FeelPerHour = config.FeelDecayRate
        };
        return new DogHome(
            key.Owner, key.Partner, info, Server.Accounts.Load<DogDiary>(key.Owner, $"diary with {key.Partner}") ?? new DogDiary());
    }

    /// <summary>Brings the dog's state up to date, keeps it, and tells both owners, unless they have parted.</summary>
    private void SaveAndPush(DogHome home)
    {
        Grow(home);
        if (home.Dog is not null)
        {
            Server.Accounts.Save(home.Owner, $"dog with {home.Partner}", home.Info);
            Server.Accounts.Save(home.Owner, $"diary with {home.Partner}", home.Diary);
        }
        foreach (var uid in (long[])[home.Owner, home.Partner])
            if (Find(uid) is { Scene: not null } owner && HomeOf(owner) == home) owner.Push("room.pet_house.info_push", home.Info);
    }

    /// <summary>Who comes along to a dog's home stays there.</summary>
    bool IOccupation.Occupies(Resident resident) => resident.Scene?.Type == SceneType;

    /// <summary>Somebody who lives in the park comes along to the dog.</summary>
    private void BringPartner(DogHome home, Player player)
    {
        var residents = Server.Get<Residents>();
        if (home.Companion is not null
            || residents.Find(home.PartnerOf(player.Uid)) is not { } partner
            || residents.Call(partner, player) is not { } companion)
            return;
        home.Companion = companion;
        companion.Occupation = this;
        residents.Teleport(companion, home.Room!, default);
        Server.Get<Scenes>().Enter(home.Room!, companion);
    }
}
