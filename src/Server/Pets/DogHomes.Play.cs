using DefProto;
using Tables;
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;
using TouchOp = DefProto.PetHouse.Types.TouchOp;
using TouchPart = DefProto.PetHouse.Types.TouchPart;

namespace Server;

/// <summary>Stroking, the ball, and lessons.</summary>
public sealed partial class DogHomes
{
    private const int Confused = 2;
    private const int ComeBack = 4;
    private const int LongestPhrase = 10;
    private const float FarthestThrow = 4;
    private const int All = 100;
    private static readonly TimeSpan LongestGame = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan LongestStroke = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan BallFlight = TimeSpan.FromSeconds(1);

    [Route("room.pet_house.model")]
    public Answer<SCPetHouseModel> ChangeModel(Player player, Scene scene, CSPetHouseModel request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        var info = home.Info;
        if (request.Model == PetModel.PmNormal)
        {
            if (LearnsFromPartner(home, player)) return IsBusy;
            (info.Model, info.ModelUid) = (PetModel.PmNormal, player.Uid);
            if (info.SubModel is SubModelType.SmtPlayBall or SubModelType.SmtTouch) info.SubModel = SubModelType.SmtNone;
            SaveAndPush(home);
            return new SCPetHouseModel();
        }
        if (info.Model != PetModel.PmNormal || info.SubModel != SubModelType.SmtNone) return IsBusy;
        if (request.Model == PetModel.PmTraining && request.CommandType != CommandType.CtCall && !Knows(home, request.CommandType))
            return NotNow;
        if (request.Model is not (PetModel.PmInteractive or PetModel.PmTraining)) return NotNow;
        (info.Model, info.ModelUid, info.CommandType) = (request.Model, player.Uid, request.CommandType);
        // Who begins a lesson in the middle of a meal lets the dog eat up.
        if (home.BusyUntil < Server.Clock.Now) home.BusyUntil = Server.Clock.Now;
        SaveAndPush(home);
        if (request.Model == PetModel.PmInteractive) Do(home, Choose(Stage(home.Dog!).NormalEnter), player.Uid);
        return new SCPetHouseModel();
    }

    [Route("room.pet_house.touch")]
    public Answer<SCPetHouseTouch> Touch(Player player, Scene scene, CSPetHouseTouch request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        var info = home.Info;
        var isOwn = info.SubModel == SubModelType.SmtTouch && info.SubModelUid == player.Uid;
        if (request.Operation == TouchOp.ToBegin)
        {
            if (info.Model != PetModel.PmInteractive || info.SubModel != SubModelType.SmtNone) return IsBusy;
            Begin(home, player, SubModelType.SmtTouch);
            EndAfter(home, LongestStroke);
            return new SCPetHouseTouch();
        }
        if (!isOwn) return NotNow;
        if (request.Operation == TouchOp.ToFinish)
        {
            if (JoyWith(home, player.Uid) > 0)
                scene.Push("room.pet_house.add_feel_push", new SCPetHouseAddFeelPush { Part = request.Part });
            Do(home, Choose(LikesAt(Stage(home.Dog!), request.Part)), player.Uid);
        }
        EndSubModel(home);
        return new SCPetHouseTouch();
    }

    [Route("room.pet_house.playball")]
    public Answer<SCPetHousePlayBall> PlayBall(Player player, Scene scene, CSPetHousePlayBall request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtPlayBall || home.Info.SubModelUid != player.Uid) return NotNow;
        if (request.Pos is not { } place || !(MathF.Abs(place.X) < FarthestThrow && MathF.Abs(place.Y) < FarthestThrow)) return NotNow;
        var action = Choose(Stage(home.Dog!).InteractiveBall);
        var time = Do(home, action, player.Uid, place);
        var turn = home.Turn;
        // Who keeps the ball has ended the game before everybody has seen it.
        Server.Clock.After(action == BallHalf ? BallFlight : time, () =>
        {
            if (home.Turn != turn) return;
            if (home.Info.SubModel == SubModelType.SmtPlayBall) EndSubModel(home);
            if (action != BallHalf && action != BallBack) Do(home, ComeBack);
        });
        return new SCPetHousePlayBall();
    }

    [Route("room.pet_house.training")]
    public Answer<SCPetHouseTraining> Train(Player player, Scene scene, CSPetHouseTraining request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        var phrase = request.Content.Trim();
        if (home.Info.Model != PetModel.PmTraining
            || home.Info.ModelUid != player.Uid
            || home.Info.CommandType != request.Command
            || phrase.Length is 0 or > LongestPhrase)
            return NotNow;
        if (!home.Info.Training.TryGetValue(player.Uid, out var phrases))
            home.Info.Training[player.Uid] = phrases = new SCPetHouseInfoPush.Types.TrainingMap();
        if (phrases.Data.Values.Contains(phrase)) return NotNow;
        phrases.Data[(int)request.Command] = phrase;
        SaveAndPush(home);
        return new SCPetHouseTraining();
    }

    [Route("room.pet_house.command")]
    public Answer<SCPetHouseCommand> Command(Player player, Scene scene, CSPetHouseCommand request)
    {
        if (Enter(player, scene, out var home) is { } refusal) return refusal;
        if (home.Info.SubModel != SubModelType.SmtNone) return IsBusy;
        if (!Knows(home, request.Command) || Server.Tables.Get<TablePetTraining>()?.Find((int)request.Command) is not { } lesson)
            return NotNow;
        Do(home, AnswerTo(home, request.Command, lesson), player.Uid);
        SaveAndPush(home);
        return new SCPetHouseCommand();
    }

    private int AnswerTo(DogHome home, CommandType command, TablePetTraining lesson)
    {
        var stage = Stage(home.Dog!);
        if (command == CommandType.CtCall && home.Info.Model == PetModel.PmNormal) return Choose(stage.NormalCall);
        var number = ((int)command).ToString();
        var chance = stage.Command?.FirstOrDefault(row => row[0] == number) is [_, var percent] ? int.Parse(percent) : All;
        if (Server.Random.Next(All) < chance) return lesson.ActionID;
        return Actions[lesson.ActionID]?.FailedAction is > 0 and var other ? other : Confused;
    }

    /// <summary>Nobody takes the dog out of its lesson but who gives it.</summary>
    private static bool LearnsFromPartner(DogHome home, Player player) =>
        home.Info.Model == PetModel.PmTraining && home.Info.ModelUid != player.Uid;

    private bool Knows(DogHome home, CommandType command) =>
        Server.Tables.Get<TablePetTraining>()?.Find((int)command) is { } lesson && home.Dog!.MaxRelationLevel >= lesson.RelationLevel;

    private static int[][]? LikesAt(TablePetRelation stage, TouchPart part) => part switch
    {
        TouchPart.TpJaw => stage.StrokeJaw,
        TouchPart.TpBackLeft => stage.StrokeBackLeft,
        TouchPart.TpBackRight => stage.StrokeBackRight,
        TouchPart.TpBelly => stage.StrokeBelly,
        TouchPart.TpHead2 => stage.StrokeHead2,
        _ => stage.StrokeHead,
    };
}
