/*
 * Lets an owner take the dog from its home to the park, and shows it to others there. BeginWalk
 * registers the home in homesByWalker, which MoveDog, GetDogInfo and AddDetails use to find the
 * dog by its walker. RewardWalk raises the dog's mood while the walker is in the park, and EndWalk
 * removes the registration. While the walk lasts, WalkerUid isn't 0, so CheckDogAccess refuses
 * activities at home.
 */
using DefProto;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>Handles walks with the dog in the park, where other players can see it.</summary>
public sealed partial class DogHomes
{
    private const string Park = "park";
    private const int NoAction = -1;

    /// <summary>
    /// BusyUntil is reset to now because UpdateHome measures from it how long the walker has been
    /// outside the park. An old value could end the walk before the player arrives there.
    /// </summary>
    [Route("room.pet_house.walkies")]
    public Answer<SCPetHouseWalkies> BeginWalk(Player player, Scene scene, CSPetHouseWalkies request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtNone || IsPartnerTrainingDog(home, player)) return IsBusy;
        home.Info.Model = PetHouse.Types.PetModel.PmNormal;
        (home.WalkTransform, home.BusyUntil) = (null, Server.Clock.Now);
        // This comes before TryAdd because the first update of a day clears WalkiesAddedFeel.
        // TryAdd then keeps what an earlier walk on the same day has earned.
        UpdateNeeds(home);
        home.Info.WalkiesAddedFeel.TryAdd(player.Uid, 0);
        homesByWalker[player.Uid] = home;
        BeginActivity(home, player, SubModelType.SmtWalkies);
        return new SCPetHouseWalkies();
    }

    [Route("room.pet.update", LimitsTraffic = true)]
    public SCPetUpdate MoveDog(Player player, Scene scene, CSPetUpdate request)
    {
        // One NaN or infinite number makes the whole sum NaN or infinite, so a single check covers
        // them all.
        var isValid = request.Transform is { Position: { } place } transform
            && float.IsFinite(place.X + place.Y + place.Z + transform.Rotation + transform.Speed + transform.SpeedV);
        if (FindHomeOfWalkedDog(player) is not { } home || scene.Type != Park || !isValid) return new SCPetUpdate();
        scene.CorrectTransform(request.Transform!);
        // The place is stored even if the step limit stops the push below, so that AddDetails can
        // give the latest one.
        home.WalkTransform = request.Transform;
        if (!stepLimit.TryUse(player.Uid)) return new SCPetUpdate();
        var action = request.ActionId != NoAction && actionLimit.TryUse(player.Uid) ? request.ActionId : NoAction;
        scene.Push(
            "room.pet.update",
            new SCPetUpdate
            {
                PlayerId = player.Uid, Transform = request.Transform, ActionId = action, TargetId = request.TargetId
            },
            except: player);
        return new SCPetUpdate();
    }

    [Route("room.pet.info")]
    public Answer<SCPetInfo> GetDogInfo(Player player, Scene scene, CSPetInfo request)
    {
        if (scene.Find(request.PlayerId) is not { } owner) return NoDog;
        if (Server.Get<ResidentDogs>().GetDogInfo(owner) is { } card) return card;
        if (owner is Resident || (FindHomeOfWalkedDog(owner) ?? GetHome(owner)) is not { Dog: { } dog } home) return NoDog;
        return new SCPetInfo
        {
            PlayerId = owner.Uid,
            OwnerName = { home.Info.OwnerName },
            PetId = dog.Aspect.PetId,
            BornTimestamp = dog.BornTimestamp,
            RelationLevel = dog.RelationLevel,
            MaxRelationLevel = dog.MaxRelationLevel,
        };
    }

    public override void AddDetails(Player player, DefProto.Player record)
    {
        if (player is Resident || FindHomeOfWalkedDog(player) is not { Dog: { } dog } home) return;
        record.PetAspect = dog.Aspect;
        // WalkTransform is null until the first accepted MoveDog, so the dog starts where its
        // walker is.
        record.PetTransform = home.WalkTransform ?? player.Transform;
    }

    /// <summary>Returns the home of the dog that a player is walking, or null.</summary>
    private DogHome? FindHomeOfWalkedDog(Player player) => homesByWalker.GetValueOrDefault(player.Uid);

    /// <summary>Improves the dog's mood for each minute of a walk, up to a daily limit.</summary>
    private void RewardWalk(DogHome home)
    {
        var walker = home.WalkerUid;
        if (walker == 0 || FindPlayer(walker)?.Scene?.Type != Park) return;
        UpdateNeeds(home);
        var feelToday = home.Info.WalkiesAddedFeel.GetValueOrDefault(walker);
        // If the rate were 5 and the daily limit 12, three minutes would earn 5, 5 and 2, and
        // later ones nothing. Friendship grows only in the minute that reaches the limit.
        var feel = Math.Min(config.PlayerWalkiesAddFeelRate, config.PlayerWalkiesAddFeelDailyMax - feelToday);
        if (feel > 0)
        {
            home.Info.WalkiesAddedFeel[walker] = feelToday + feel;
            ImproveMood(home, feel);
            if (feelToday + feel >= config.PlayerWalkiesAddFeelDailyMax) StrengthenFriendship(home, config.WalkiesAddRelation);
        }
        // Always send an update, because clients need it to hide the heart above the dog.
        SaveAndPush(home);
    }

    private void EndWalk(DogHome home)
    {
        // WalkerUid turns 0 as soon as EndActivity clears SubModel, so the entry must be removed
        // first.
        homesByWalker.Remove(home.WalkerUid);
        home.WalkTransform = null;
        home.Info.PetPos = new Vector2();
        EndActivity(home);
    }
}
