/*
 * Runs the activities that keep a dog busy at home, and the feeding and bathing that restore its
 * needs. Requests pass CheckDogAccess first, which makes sure that there is a dog in the player's
 * current scene. BeginActivity and EndActivity switch home.Info.SubModel, which handlers read to
 * refuse requests while the dog is busy. A bath keeps its progress in home.Bath and moves from
 * shampoo to shower to finish, where TryFinishBath gives the rewards once. Timers compare
 * ActivityNumber, so that an old one can't end a newer activity.
 */
using DefProto;
using BatheOp = DefProto.PetHouse.Types.BatheOp;
using SubModelOp = DefProto.PetHouse.Types.SubModelOp;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>Handles feeding and bathing a dog.</summary>
public sealed partial class DogHomes
{
    private const int LatherStep = 12;

    /// <summary>Number of places on a dog from which the foam must be rinsed off.</summary>
    internal const int FoamSpots = 10;

    private const double FreshHours = 8;
    private const int ShakeAction = 60001;

    [Route("room.pet_house.feed")]
    public Answer<SCPetHouseFeed> FeedDog(Player player, Scene scene, CSPetHouseFeed request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        UpdateNeeds(home);
        // Refilling a bowl that was less than half full tempts even a dog that isn't hungry.
        var isTempted = home.Dog!.FoodValue < MaxValue || home.Info.FoodBowl < config.FoodBowlMax / 2d;
        // isTempted has to be worked out before this refill, which would hide how empty the bowl
        // was. Max keeps the extra food if the bowl already holds more than the usual limit.
        home.Info.FoodBowl = Math.Max(config.FoodBowlMax, home.Info.FoodBowl);
        SaveAndPush(home);
        if (isTempted && home.Info is { SubModel: SubModelType.SmtNone, Model: PetHouse.Types.PetModel.PmNormal })
            StartMeal(home);
        return new SCPetHouseFeed();
    }

    [Route("room.pet_house.bathe")]
    public Answer<SCPetHouseBathe> BatheDog(Player player, Scene scene, CSPetHouseBathe request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtBathe) return NotNow;
        var bath = home.Bath;
        var isOwn = home.Info.SubModelUid == player.Uid;
        switch (request.Operation)
        {
            case BatheOp.BoSwitchShampoo when isOwn && bath.Operation == BatheOp.BoIdle:
                bath.Operation = BatheOp.BoShampoo;
                break;
            case BatheOp.BoShampoo when bath.Operation == BatheOp.BoShampoo:
                // The cap makes Progress land exactly on MaxValue, the only value at which the
                // shower can be switched on.
                bath.Progress = Math.Min(bath.Progress + LatherStep, (int)MaxValue);
                break;
            case BatheOp.BoSwitchShower when isOwn && bath is { Operation: BatheOp.BoShampoo, Progress: (int)MaxValue }:
                bath.Operation = BatheOp.BoShower;
                break;
            case BatheOp.BoShower when bath.Operation == BatheOp.BoShower:
                // Only new spots from 0 to 9 are added, so that Part.Count can serve as the number
                // of rinsed places. If Part holds 0 and 1, a request with 1, 2, 2 and 12 adds just
                // 2.
                bath.Part.Add(request.Part.Where(spot => spot is >= 0 and < FoamSpots).Distinct().Except(bath.Part.ToArray()).ToArray());
                break;
            // Both partners' clients report the end of the bath, so accept the second report as well.
            case BatheOp.BoFinish when bath.Operation == BatheOp.BoFinish || TryFinishBath(home): return new SCPetHouseBathe();
            default: return NotNow;
        }
        scene.Push("room.pet_house.bathe_push", bath);
        return new SCPetHouseBathe();
    }

    [Route("room.pet_house.submodel")]
    public Answer<SCPetHouseSubModel> StartOrEndActivity(Player player, Scene scene, CSPetHouseSubModel request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        if (request.Operation == SubModelOp.SmoLeave)
        {
            if (home.Info.SubModel != request.Type || home.Info.SubModel is SubModelType.SmtNone or SubModelType.SmtWalkies) return NotNow;
            EndActivity(home);
            // Bath.Operation is read after EndActivity, because that call may still finish a fully
            // rinsed bath. An unfinished bath ends without the shake.
            if (request.Type == SubModelType.SmtBathe && home.Bath.Operation == BatheOp.BoFinish) PerformAction(home, ShakeAction);
            return new SCPetHouseSubModel();
        }
        if (home.Info.SubModel != SubModelType.SmtNone || IsPartnerTrainingDog(home, player)) return IsBusy;
        switch (request.Type)
        {
            case SubModelType.SmtBathe when home.Info.Model == PetHouse.Types.PetModel.PmNormal && home.Dog!.CleanValue < MaxValue:
                home.Bath = new SCPetHouseBathePush();
                BeginActivity(home, player, SubModelType.SmtBathe);
                scene.Push("room.pet_house.bathe_push", home.Bath);
                return new SCPetHouseSubModel();
            case SubModelType.SmtPlayBall when home.Info.Model == PetHouse.Types.PetModel.PmInteractive:
                BeginActivity(home, player, SubModelType.SmtPlayBall);
                EndActivityAfter(home, MaxGameTime);
                return new SCPetHouseSubModel();
            default: return NotNow;
        }
    }

    /// <summary>Finds the home of a player's dog. Returns why the dog isn't available there, or null if it is.</summary>
    private Refusal? CheckDogAccess(Player player, Scene scene, out DogHome home)
    {
        home = GetHome(player);
        // A null result means that the home's room is this scene and that Dog is set, and callers
        // rely on both. The home is assigned even when access is refused.
        return home.Room != scene ? NotNow : home.Dog is null ? NoDog : home.WalkerUid != 0 ? IsBusy : null;
    }

    private void BeginActivity(DogHome home, Player player, SubModelType type)
    {
        // A new number makes pending timers do nothing. A dog that is called away from its meal
        // here gets no food from it.
        home.ActivityNumber++;
        (home.Info.SubModel, home.Info.SubModelUid) = (type, player.Uid);
        SaveAndPush(home);
    }

    /// <summary>Ends the bath and returns true if all foam has been rinsed off.</summary>
    private bool TryFinishBath(DogHome home)
    {
        if (home.Bath is not { Operation: BatheOp.BoShower, Part.Count: FoamSpots } bath) return false;
        bath.Operation = BatheOp.BoFinish;
        home.Room?.Push("room.pet_house.bathe_push", bath);
        // Settle past decay first. Otherwise, the next update would take the dirt from before the
        // bath off the new cleanliness value.
        UpdateNeeds(home);
        home.Dog!.CleanValue = MaxValue;
        // UpdateNeeds subtracts these hours from the elapsed time. If the next update comes 10
        // hours after the bath, only 2 hours of dirt are counted.
        home.Diary.CleanUntil = Server.Clock.Milliseconds + FreshHours * MillisecondsPerHour;
        ImproveMood(home, config.BatheAddFeel);
        StrengthenFriendship(home, config.BatheAddRelation);
        SaveAndPush(home);
        return true;
    }

    private void EndActivity(DogHome home)
    {
        if (home.Info.SubModel == SubModelType.SmtBathe) TryFinishBath(home);
        home.Info.SubModel = SubModelType.SmtNone;
        SaveAndPush(home);
    }

    /// <summary>Ends a ball game or stroking automatically after some time, so that the dog doesn't stay busy.</summary>
    private void EndActivityAfter(DogHome home, TimeSpan delay)
    {
        // PerformAction raises the number too, so a thrown ball or a finished stroke makes this
        // timer void. ThrowBall and StrokeDog then end the activity themselves.
        var turn = home.ActivityNumber;
        Server.Clock.RunAfter(delay, () =>
        {
            if (home.ActivityNumber == turn && home.Info.SubModel is SubModelType.SmtPlayBall or SubModelType.SmtTouch) EndActivity(home);
        });
    }
}
