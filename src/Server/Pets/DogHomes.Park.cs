using DefProto;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>Out in the park, where everybody sees the dog.</summary>
public sealed partial class DogHomes
{
    private const string Park = "park";

    [Route("room.pet_house.walkies")]
    public Answer<SCPetHouseWalkies> Walk(Player player, Scene scene, CSPetHouseWalkies request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtNone || LearnsFromPartner(home, player)) return IsBusy;
        home.Info.Model = PetHouse.Types.PetModel.PmNormal;
        (home.Walk, home.BusyUntil) = (null, Server.Clock.Now);
        Grow(home);
        home.Info.WalkiesAddedFeel.TryAdd(player.Uid, 0);
        walks[player.Uid] = home;
        Begin(home, player, SubModelType.SmtWalkies);
        return new SCPetHouseWalkies();
    }

    [Route("room.pet.update")]
    public SCPetUpdate Update(Player player, Scene scene, CSPetUpdate request)
    {
        var isSound = request.Transform is { Position: { } place } transform
            && float.IsFinite(place.X + place.Y + place.Z + transform.Rotation + transform.Speed + transform.SpeedV);
        if (WalkOf(player) is not { } home || scene.Type != Park || !isSound) return new SCPetUpdate();
        home.Walk = request.Transform;
        scene.Push(
            "room.pet.update",
            new SCPetUpdate
            {
                PlayerId = player.Uid, Transform = request.Transform, ActionId = request.ActionId, TargetId = request.TargetId
            },
            except: player);
        return new SCPetUpdate();
    }

    [Route("room.pet.info")]
    public Answer<SCPetInfo> Info(Player player, Scene scene, CSPetInfo request)
    {
        if (scene.Find(request.PlayerId) is not { } owner) return NoDog;
        if (Server.Get<ResidentDogs>().Describe(owner) is { } card) return card;
        if (owner is Resident || (WalkOf(owner) ?? HomeOf(owner)) is not { Dog: { } dog } home) return NoDog;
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

    public override void Describe(Player player, DefProto.Player record)
    {
        if (player is Resident || WalkOf(player) is not { Dog: { } dog } home) return;
        record.PetAspect = dog.Aspect;
        record.PetTransform = home.Walk ?? player.Transform;
    }

    /// <summary>The home of the dog that a player is out with; the two owners may have parted on the way.</summary>
    private DogHome? WalkOf(Player player) => walks.GetValueOrDefault(player.Uid);

    /// <summary>Every minute out there does a dog good, up to a point.</summary>
    private void Stroll(DogHome home)
    {
        var walker = home.Walker;
        if (walker == 0 || Find(walker)?.Scene?.Type != Park) return;
        Grow(home);
        var had = home.Info.WalkiesAddedFeel.GetValueOrDefault(walker);
        var feel = Math.Min(config.PlayerWalkiesAddFeelRate, config.PlayerWalkiesAddFeelDailyMax - had);
        if (feel > 0)
        {
            home.Info.WalkiesAddedFeel[walker] = had + feel;
            Cheer(home, feel);
            if (had + feel >= config.PlayerWalkiesAddFeelDailyMax) Befriend(home, config.WalkiesAddRelation);
        }
        // Also when there is nothing to add: the heart over a happy dog goes with the next news.
        SaveAndPush(home);
    }

    private void EndWalk(DogHome home)
    {
        walks.Remove(home.Walker);
        home.Walk = null;
        home.Info.PetPos = new Vector2();
        EndSubModel(home);
    }
}
