/*
 * Handles the play modes of a dog at home and what owners do in them. ChangePlayMode sets
 * Info.Model, and only normal mode can lead to interactive mode, for stroking and ball games, or
 * to training, where TeachPhrase stores phrases. A ball game or a stroke is also an activity in
 * Info.SubModel, which ends once the dog has reacted or a timer runs out. Most reactions depend on
 * the friendship stage, and they go through PerformAction, which also improves the mood and raises
 * ActivityNumber.
 */
using DefProto;
using Tables;
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using TouchOp = DefProto.PetHouse.Types.TouchOp;
using TouchPart = DefProto.PetHouse.Types.TouchPart;

namespace Server;

/// <summary>Lets owners stroke their dog, play ball with it, and give it lessons.</summary>
public sealed partial class DogHomes
{
    private const int ConfusedAction = 2;
    private const int ComeBackAction = 4;
    private const int MaxPhraseLength = 10;
    private const float MaxThrowDistance = 4;
    private const int FullPercent = 100;
    private static readonly TimeSpan MaxGameTime = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan MaxStrokeTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan BallFlight = TimeSpan.FromSeconds(1);

    [Route("room.pet_house.model")]
    public Answer<SCPetHouseModel> ChangePlayMode(Player player, Scene scene, CSPetHouseModel request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        var info = home.Info;
        if (request.Model == PetModel.PmNormal)
        {
            // Only a lesson given by the partner blocks the return to normal mode. Either owner
            // may end interactive mode, even if the other one started it.
            if (IsPartnerTrainingDog(home, player)) return IsBusy;
            (info.Model, info.ModelUid) = (PetModel.PmNormal, player.Uid);
            if (info.SubModel is SubModelType.SmtPlayBall or SubModelType.SmtTouch) info.SubModel = SubModelType.SmtNone;
            SaveAndPush(home);
            return new SCPetHouseModel();
        }
        if (info.Model != PetModel.PmNormal || info.SubModel != SubModelType.SmtNone) return IsBusy;
        if (request.Model == PetModel.PmTraining && request.CommandType != CommandType.CtCall && !CanLearn(home, request.CommandType))
            return NotNow;
        if (request.Model is not (PetModel.PmInteractive or PetModel.PmTraining)) return NotNow;
        (info.Model, info.ModelUid, info.CommandType) = (request.Model, player.Uid, request.CommandType);
        // The dog's idle time starts now, unless it's still busy.
        if (home.BusyUntil < Server.Clock.Now) home.BusyUntil = Server.Clock.Now;
        SaveAndPush(home);
        if (request.Model == PetModel.PmInteractive) PerformAction(home, PickAction(GetFriendshipStage(home.Dog!).NormalEnter), player.Uid);
        return new SCPetHouseModel();
    }

    [Route("room.pet_house.touch")]
    public Answer<SCPetHouseTouch> StrokeDog(Player player, Scene scene, CSPetHouseTouch request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        var info = home.Info;
        var isOwn = info.SubModel == SubModelType.SmtTouch && info.SubModelUid == player.Uid;
        if (request.Operation == TouchOp.ToBegin)
        {
            if (info.Model != PetModel.PmInteractive || info.SubModel != SubModelType.SmtNone) return IsBusy;
            BeginActivity(home, player, SubModelType.SmtTouch);
            EndActivityAfter(home, MaxStrokeTime);
            return new SCPetHouseTouch();
        }
        // Operations other than ToBegin need a stroke that this player began. One that isn't
        // ToFinish ends it without a reaction.
        if (!isOwn) return NotNow;
        if (request.Operation == TouchOp.ToFinish)
        {
            // Ask for the gain before PerformAction, which uses up part of the daily limit.
            // Afterwards, the last gain of the day would go unannounced.
            if (GetMoodGain(home, player.Uid) > 0)
                scene.Push("room.pet_house.add_feel_push", new SCPetHouseAddFeelPush { Part = request.Part });
            PerformAction(home, PickAction(GetStrokeReactions(GetFriendshipStage(home.Dog!), request.Part)), player.Uid);
        }
        EndActivity(home);
        return new SCPetHouseTouch();
    }

    [Route("room.pet_house.playball")]
    public Answer<SCPetHousePlayBall> ThrowBall(Player player, Scene scene, CSPetHousePlayBall request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtPlayBall || home.Info.SubModelUid != player.Uid) return NotNow;
        // The comparison is negated so that NaN is refused too, because comparing with NaN gives
        // false.
        if (request.Pos is not { } place || !(MathF.Abs(place.X) < MaxThrowDistance && MathF.Abs(place.Y) < MaxThrowDistance))
            return NotNow;
        var action = PickAction(GetFriendshipStage(home.Dog!).InteractiveBall);
        var time = PerformAction(home, action, player.Uid, place);
        // This is read after PerformAction, which raises the number. The timer then leaves the dog
        // alone if it has begun something else in the meantime.
        var turn = home.ActivityNumber;
        // If the dog keeps the ball, end the game as soon as the ball has landed. Otherwise, clients would offer another throw.
        Server.Clock.RunAfter(action == KeepBallAction ? BallFlight : time, () =>
        {
            if (home.ActivityNumber != turn) return;
            if (home.Info.SubModel == SubModelType.SmtPlayBall) EndActivity(home);
            // FetchBallAction has already returned the dog to the origin, and KeepBallAction may
            // still be running, since its timer waits only for BallFlight.
            if (action != KeepBallAction && action != FetchBallAction) PerformAction(home, ComeBackAction);
        });
        return new SCPetHousePlayBall();
    }

    [Route("room.pet_house.training")]
    public Answer<SCPetHouseTraining> TeachPhrase(Player player, Scene scene, CSPetHouseTraining request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        var phrase = request.Content.Trim();
        if (home.Info.Model != PetModel.PmTraining
            || home.Info.ModelUid != player.Uid
            || home.Info.CommandType != request.Command
            || phrase.Length is 0 or > MaxPhraseLength)
            return NotNow;
        if (!home.Info.Training.TryGetValue(player.Uid, out var phrases))
            home.Info.Training[player.Uid] = phrases = new SCPetHouseInfoPush.Types.TrainingMap();
        // A phrase may stand for just one command per owner. Repeating the phrase that is already
        // stored for this command is refused as well.
        if (phrases.Data.Values.Contains(phrase)) return NotNow;
        phrases.Data[(int)request.Command] = phrase;
        SaveAndPush(home);
        return new SCPetHouseTraining();
    }

    [Route("room.pet_house.command")]
    public Answer<SCPetHouseCommand> GiveCommand(Player player, Scene scene, CSPetHouseCommand request)
    {
        if (CheckDogAccess(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtNone) return IsBusy;
        // The phrase for a command needn't have been taught. Friendship decides whether the dog
        // can follow it.
        if (!CanLearn(home, request.Command) || Server.Tables.Get<TablePetTraining>()?.Find((int)request.Command) is not { } lesson)
            return NotNow;
        PerformAction(home, PickCommandResponse(home, request.Command, lesson), player.Uid);
        SaveAndPush(home);
        return new SCPetHouseCommand();
    }

    private int PickCommandResponse(DogHome home, CommandType command, TablePetTraining lesson)
    {
        var stage = GetFriendshipStage(home.Dog!);
        // Calling a dog in normal mode skips the chance of failure below, and picks from the
        // NormalCall reactions instead of the lesson's action.
        if (command == CommandType.CtCall && home.Info.Model == PetModel.PmNormal) return PickAction(stage.NormalCall);
        var number = ((int)command).ToString();
        // Command rows hold a command number and a percentage as text. A command without a row
        // always succeeds.
        var chance = stage.Command?.FirstOrDefault(row => row[0] == number) is [_, var percent] ? int.Parse(percent) : FullPercent;
        // Next gives 0 to 99, so a chance of 30 succeeds for 0 to 29, and a chance of 100 succeeds
        // each time.
        if (Server.Random.Next(FullPercent) < chance) return lesson.ActionID;
        return Actions[lesson.ActionID]?.FailedAction is > 0 and var other ? other : ConfusedAction;
    }

    /// <summary>Returns whether the player's partner is giving the dog a lesson.</summary>
    private static bool IsPartnerTrainingDog(DogHome home, Player player) =>
        home.Info.Model == PetModel.PmTraining && home.Info.ModelUid != player.Uid;

    /// <summary>
    /// MaxRelationLevel is the highest level the dog has reached, so a fall in the current level
    /// wouldn't take commands away.
    /// </summary>
    private bool CanLearn(DogHome home, CommandType command) =>
        Server.Tables.Get<TablePetTraining>()?.Find((int)command) is { } lesson && home.Dog!.MaxRelationLevel >= lesson.RelationLevel;

    /// <summary>
    /// Parts without a case of their own use StrokeHead. The list may be null, because PickAction
    /// turns that into 0.
    /// </summary>
    private static int[][]? GetStrokeReactions(TablePetRelation stage, TouchPart part) => part switch
    {
        TouchPart.TpJaw => stage.StrokeJaw,
        TouchPart.TpBackLeft => stage.StrokeBackLeft,
        TouchPart.TpBackRight => stage.StrokeBackRight,
        TouchPart.TpBelly => stage.StrokeBelly,
        TouchPart.TpHead2 => stage.StrokeHead2,
        _ => stage.StrokeHead,
    };
}
