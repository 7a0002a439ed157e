using DefProto;
using BatheOp = DefProto.PetHouse.Types.BatheOp;
using SubModelOp = DefProto.PetHouse.Types.SubModelOp;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>Food and baths.</summary>
public sealed partial class DogHomes
{
    private const int LatherStep = 12;

    /// <summary>So many spots of foam are on a lathered dog.</summary>
    internal const int Spots = 10;

    private const double FreshHours = 8;
    private const int ShakeOff = 60001;

    [Route("room.pet_house.feed")]
    public Answer<SCPetHouseFeed> Feed(Player player, Scene scene, CSPetHouseFeed request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        Grow(home);
        // A bowl that had run low tempts also a dog that is full.
        var isTempted = home.Dog!.FoodValue < Most || home.Info.FoodBowl < config.FoodBowlMax / 2d;
        home.Info.FoodBowl = Math.Max(config.FoodBowlMax, home.Info.FoodBowl);
        SaveAndPush(home);
        if (isTempted && home.Info is { SubModel: SubModelType.SmtNone, Model: PetHouse.Types.PetModel.PmNormal })
            EatNow(home);
        return new SCPetHouseFeed();
    }

    [Route("room.pet_house.bathe")]
    public Answer<SCPetHouseBathe> Bathe(Player player, Scene scene, CSPetHouseBathe request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtBathe) return NotNow;
        var bath = home.Bath;
        var isOwn = home.Info.SubModelUid == player.Uid;
        switch (request.Operation)
        {
            case BatheOp.BoSwitchShampoo when isOwn && bath.Operation == BatheOp.BoIdle:
                bath.Operation = BatheOp.BoShampoo;
                break;
            case BatheOp.BoShampoo when bath.Operation == BatheOp.BoShampoo:
                bath.Progress = Math.Min(bath.Progress + LatherStep, (int)Most);
                break;
            case BatheOp.BoSwitchShower when isOwn && bath is { Operation: BatheOp.BoShampoo, Progress: (int)Most }:
                bath.Operation = BatheOp.BoShower;
                break;
            case BatheOp.BoShower when bath.Operation == BatheOp.BoShower:
                bath.Part.Add(request.Part.Where(spot => spot is >= 0 and < Spots).Distinct().Except(bath.Part.ToArray()).ToArray());
                break;
            // Both partners' clients tell of the end.
            case BatheOp.BoFinish when bath.Operation == BatheOp.BoFinish || TryFinish(home): return new SCPetHouseBathe();
            default: return NotNow;
        }
        scene.Push("room.pet_house.bathe_push", bath);
        return new SCPetHouseBathe();
    }

    [Route("room.pet_house.submodel")]
    public Answer<SCPetHouseSubModel> ChangeSubModel(Player player, Scene scene, CSPetHouseSubModel request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        if (request.Operation == SubModelOp.SmoLeave)
        {
            if (home.Info.SubModel != request.Type || home.Info.SubModel is SubModelType.SmtNone or SubModelType.SmtWalkies) return NotNow;
            EndSubModel(home);
            if (request.Type == SubModelType.SmtBathe && home.Bath.Operation == BatheOp.BoFinish) Do(home, ShakeOff);
            return new SCPetHouseSubModel();
        }
        if (home.Info.SubModel != SubModelType.SmtNone || LearnsFromPartner(home, player)) return IsBusy;
        switch (request.Type)
        {
            case SubModelType.SmtBathe when home.Info.Model == PetHouse.Types.PetModel.PmNormal && home.Dog!.CleanValue < Most:
                home.Bath = new SCPetHouseBathePush();
                Begin(home, player, SubModelType.SmtBathe);
                scene.Push("room.pet_house.bathe_push", home.Bath);
                return new SCPetHouseSubModel();
            case SubModelType.SmtPlayBall when home.Info.Model == PetHouse.Types.PetModel.PmInteractive:
                Begin(home, player, SubModelType.SmtPlayBall);
                EndAfter(home, LongestGame);
                return new SCPetHouseSubModel();
            default: return NotNow;
        }
    }

    /// <summary>The dog of the room that a player stands in, if it is theirs.</summary>
    private Refusal? Enter(Player player, Scene scene, out DogHome home)
    {
        home = HomeOf(player);
        return home.Room != scene ? NotNow : home.Dog is null ? NoDog : home.Walker != 0 ? IsBusy : null;
    }

    private void Begin(DogHome home, Player player, SubModelType type)
    {
        home.Turn++;
        (home.Info.SubModel, home.Info.SubModelUid) = (type, player.Uid);
        SaveAndPush(home);
    }

    /// <summary>The dog is clean once all foam is rinsed off, however its owner leaves the bath.</summary>
    private bool TryFinish(DogHome home)
    {
        if (home.Bath is not { Operation: BatheOp.BoShower, Part.Count: Spots } bath) return false;
        bath.Operation = BatheOp.BoFinish;
        home.Room?.Push("room.pet_house.bathe_push", bath);
        Grow(home);
        home.Dog!.CleanValue = Most;
        home.Diary.CleanUntil = Server.Clock.Milliseconds + FreshHours * MillisecondsPerHour;
        Cheer(home, config.BatheAddFeel);
        Befriend(home, config.BatheAddRelation);
        SaveAndPush(home);
        return true;
    }

    private void EndSubModel(DogHome home)
    {
        if (home.Info.SubModel == SubModelType.SmtBathe) TryFinish(home);
        home.Info.SubModel = SubModelType.SmtNone;
        SaveAndPush(home);
    }

    /// <summary>Nobody keeps the dog waiting for ever.</summary>
    private void EndAfter(DogHome home, TimeSpan time)
    {
        var turn = home.Turn;
        Server.Clock.After(time, () =>
        {
            if (home.Turn == turn && home.Info.SubModel is SubModelType.SmtPlayBall or SubModelType.SmtTouch) EndSubModel(home);
        });
    }
}
