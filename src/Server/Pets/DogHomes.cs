using DefProto;
using Tables;
using Couple = DefProto.Player.Types.Couple;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>Manages the dogs that couples adopt, and the saved homes in which the dogs live.</summary>
public sealed partial class DogHomes : Feature, IOccupation
{
    internal const string SceneType = "pet_home";

    private const double MaxValue = 100;
    private static readonly TimeSpan StepTime = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan PushInterval = TimeSpan.FromMinutes(1);

    /// <summary>How long a lesson can continue without a command while the player's partner is waiting.</summary>
    private static readonly TimeSpan MaxLessonPause = TimeSpan.FromMinutes(5);
    private static readonly Refusal NoDog = new("OBE-520", "there is no dog");
    private static readonly Refusal IsBusy = new("OBE-521", "the dog is busy");
    private static readonly Refusal NotNow = new("OBE-522", "that can't be done now");

    private readonly Dictionary<(long, long), DogHome> homes = [];

    /// <summary>The homes whose dog is out for a walk, by the uid of the player walking it.</summary>
    private readonly Dictionary<long, DogHome> homesByWalker = [];

    private readonly TablePetConfig config;

    /// <summary>Limits how often a dog can bark or do a trick for others. The key is the uid of the player walking it.</summary>
    private readonly RateLimit<long> actionLimit;

    /// <summary>
    /// Limits how often others receive a dog's position. Clients send it ten times a second, and after a short network failure all at once.
    /// The key is the uid of the player walking it.
    /// </summary>
    private readonly RateLimit<long> stepLimit;

    public DogHomes(ParkServer server) : base(server)
    {
        config = server.Tables.Get<TablePetConfig>()?.Rows.FirstOrDefault() ?? new TablePetConfig();
        actionLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1), atOnce: 3);
        stepLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1) / 12, atOnce: 100);
        server.Clock.RunEvery(StepTime, () => homes.Values, UpdateHome);
        server.Clock.RunEvery(TimeSpan.FromMinutes(1), () => homes.Values, RewardWalk);
    }

    /// <summary>Returns the room of a player's own dog, and opens it if necessary.</summary>
    internal Scene GetOrOpenRoom(Player player)
    {
        var home = GetHome(player);
        return home.Room ??= Server.Get<Scenes>().OpenScene(SceneType);
    }

    /// <summary>Returns the current state of the dog that a player owns with their partner, or null if they have none.</summary>
    internal Pet? FindDog(Player owner)
    {
        var home = GetHome(owner);
        UpdateNeeds(home);
        return home.Dog;
    }

    internal static bool IsHungry(Pet dog) => dog.FoodValue <= HungryThreshold;

    /// <summary>Sends a player the current state of their own dog and its home.</summary>
    internal void PushHome(Player player) => player.Push("room.pet_house.info_push", GetHome(player).Info);

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident) return;
        var home = GetHome(player);
        if (scene == home.Room)
        {
            if (FindHomeOfWalkedDog(player) is { } walk) EndWalk(walk);
            if (!scene.Players.Any(other => other != player && other is not Resident))
            {
                // When the first player comes home, the dog waits in the middle of the room.
                home.Info.PetPos = new Vector2();
                home.BusyUntil = Server.Clock.Now;
            }
            BringResidentPartner(home, player);
            SaveAndPush(home);
            if (home.Info.SubModel == SubModelType.SmtBathe) player.Push("room.pet_house.bathe_push", home.Bath);
            if (home.Dog is null) ShowDogsForAdoption(home);
        }
        else if (home.Dog is not null)
        {
            UpdateNeeds(home);
            player.Push("room.pet_house.info_push", home.Info);
        }
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        // Search by room instead of by player, because the couple may have separated in the meantime.
        if (player is Resident || homes.Values.FirstOrDefault(home => home.Room == scene) is not { } home) return;
        if (home.Adoption is not null)
        {
            home.Adoption = null;
            FindPlayer(home.GetOtherOwnerUid(player.Uid))?.Push(
                "room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = PetHouse.Types.AdoptType.AtCancel });
        }
        if (!scene.Players.Any(other => other != player && other is not Resident) && home.Companion is { } companion)
        {
            home.Companion = null;
            Server.Get<Scenes>().Leave(companion);
        }
        EndActivitiesOfPlayer(home, player.Uid);
    }

    public override void OnLogout(Player player)
    {
        if (FindHomeOfWalkedDog(player) is { } home) EndWalk(home);
    }

    public override void OnClosed(Scene scene)
    {
        foreach (var home in homes.Values)
            if (home.Room == scene) home.Room = null;
    }

    internal override bool CanJoinVoiceRoom(Player player, string room) => GetHome(player).Info.ChannelId == room;

    /// <summary>Ends everything that a player is doing with the dog.</summary>
    private void EndActivitiesOfPlayer(DogHome home, long playerUid)
    {
        var info = home.Info;
        var isOver = false;
        if (info.SubModel == SubModelType.SmtBathe && info.SubModelUid == playerUid) TryFinishBath(home);
        if (info.Model != PetModel.PmNormal && info.ModelUid == playerUid)
        {
            // If the player's partner is in the room, they can continue the game with the dog, but not a lesson.
            if (info.Model == PetModel.PmInteractive
                && home.Room?.Players.Any(player => player.Uid == home.GetOtherOwnerUid(playerUid)) == true)
                info.ModelUid = home.GetOtherOwnerUid(playerUid);
            else
                (info.Model, isOver) = (PetModel.PmNormal, true);
        }
        if (info.SubModel is not (SubModelType.SmtNone or SubModelType.SmtWalkies) && info.SubModelUid == playerUid)
            (info.SubModel, isOver) = (SubModelType.SmtNone, true);
        if (isOver) SaveAndPush(home);
    }

    private Player? FindPlayer(long uid) => Server.Find(uid);

    private DogHome GetHome(Player player)
    {
        var couple = Server.Accounts.Load<Couple>(player.Uid, "couple");
        var partner = couple?.Uid ?? 0;
        var key = partner == 0 ? (player.Uid, 0L) : (Math.Min(player.Uid, partner), Math.Max(player.Uid, partner));
        if (!homes.TryGetValue(key, out var home)) homes[key] = home = LoadHome(key);
        home.Info.OwnerName.Clear();
        home.Info.OwnerName.Add(GetOwnerName(key.Item1, couple));
        if (key.Item2 != 0) home.Info.OwnerName.Add(GetOwnerName(key.Item2, couple));
        return home;
    }

    private string GetOwnerName(long uid, Couple? couple) =>
        Server.Accounts.FindAccount(uid)?.User is { } user
            ? user.Roles.FirstOrDefault()?.NickName ?? user.NickName : couple?.NickName ?? "";

    private DogHome LoadHome((long Owner, long Partner) key)
    {
        var info = Server.Accounts.Load<SCPetHouseInfoPush>(key.Owner, $"dog with {key.Partner}") ?? new SCPetHouseInfoPush();
        // Reset the activities that were going on when the home was saved.
        (info.Model, info.SubModel, info.ChannelId) = (PetModel.PmNormal, SubModelType.SmtNone, Guid.NewGuid().ToString("N"));
        info.StateConfig = new PetHouse.Types.StateConfig
        {
            FoodPerHour = config.FoodDecayRate, CleanPerHour = config.CleanDecayRate, FeelPerHour = config.FeelDecayRate
        };
        return new DogHome(
            key.Owner, key.Partner, info, Server.Accounts.Load<DogDiary>(key.Owner, $"diary with {key.Partner}") ?? new DogDiary());
    }

    /// <summary>Updates the dog's state, saves it, and sends it to both owners unless they have separated.</summary>
    private void SaveAndPush(DogHome home)
    {
        UpdateNeeds(home);
        if (home.Dog is not null)
        {
            Server.Accounts.Save(home.Owner, $"dog with {home.Partner}", home.Info);
            Server.Accounts.Save(home.Owner, $"diary with {home.Partner}", home.Diary);
        }
        foreach (var uid in (long[])[home.Owner, home.Partner])
            if (FindPlayer(uid) is { Scene: not null } owner && GetHome(owner) == home) owner.Push("room.pet_house.info_push", home.Info);
    }

    /// <summary>Keeps residents busy as long as they are in a dog's home.</summary>
    bool IOccupation.Occupies(Resident resident) => resident.Scene?.Type == SceneType;

    /// <summary>Brings a player's partner to the dog's home if the partner is a resident.</summary>
    private void BringResidentPartner(DogHome home, Player player)
    {
        var residents = Server.Get<Residents>();
        if (home.Companion is not null
            || residents.Find(home.GetOtherOwnerUid(player.Uid)) is not { } partner
            || residents.TryCallResident(partner, player) is not { } companion)
            return;
        home.Companion = companion;
        companion.Occupation = this;
        residents.Teleport(companion, home.Room!, default);
        Server.Get<Scenes>().Enter(home.Room!, companion);
    }
}
