/*
 * Turns the player's actions with the dog into server requests. Each method packs its arguments
 * into a message and hands it to Ask with the route and the optional callbacks for success and
 * error. News from the server takes the opposite path, through the push handler at the end, which
 * passes it to the scene.
 */
using DefProto;

namespace GameServer;

/// <summary>Server requests for playing with a couple's dog in its home.</summary>
public sealed partial class GameService
{
    public void PetHomeAdopt(
        PetHouse.Types.AdoptType type, int adoptPetIndex, string name, bool agree, Action<SCPetHouseAdopt>? succ = null,
        Action<string, string>? error = null) =>
        Ask("room.pet_house.adopt", new CSPetHouseAdopt { Type = type, Index = adoptPetIndex, Name = name, Agree = agree }, succ, error);

    /// <summary>
    /// Mode and command travel together. Ending play or training sends PmNormal with CtIdle, while
    /// training sends PmTraining with the command to practise.
    /// </summary>
    public void PetHomeChangeMode(
        PetHouse.Types.PetModel petModel, PetHouse.Types.CommandType commond, Action<SCPetHouseModel>? succ = null,
        Action<string, string>? error = null) =>
        Ask("room.pet_house.model", new CSPetHouseModel { Model = petModel, CommandType = commond }, succ, error);

    public void PetHomeTouch(
        PetHouse.Types.TouchOp touchOp, PetHouse.Types.TouchPart touchPart, Action<SCPetHouseTouch>? succ = null,
        Action<string, string>? error = null) =>
        Ask("room.pet_house.touch", new CSPetHouseTouch { Operation = touchOp, Part = touchPart }, succ, error);

    /// <summary>
    /// The message is empty, so the caller has no say in the amount of food.
    /// </summary>
    public void CSPetHouseFeed(Action<SCPetHouseFeed>? succ = null, Action<string, string>? error = null) =>
        Ask("room.pet_house.feed", new CSPetHouseFeed(), succ, error);

    /// <param name="pointOfFall">Where the ball lands. Only the position on the floor is sent, without the height.</param>
    public void CSPetHousePlayBall(Vector3 pointOfFall, Action<SCPetHousePlayBall>? succ = null, Action<string, string>? error = null) =>
        Ask(
            "room.pet_house.playball", new CSPetHousePlayBall { Pos = new DefProto.Vector2 { X = pointOfFall.X, Y = pointOfFall.Z } }, succ,
            error);

    public void CSPetHouseSubModel(
        PetHouse.Types.SubModelType type, PetHouse.Types.SubModelOp operation, Action<SCPetHouseSubModel>? succ = null,
        Action<string, string>? error = null) =>
        Ask("room.pet_house.submodel", new CSPetHouseSubModel { Type = type, Operation = operation }, succ, error);

    /// <summary>
    /// A missing list of parts is sent as an empty one, because the initializer adds the items of a
    /// sequence and can't take null.
    /// </summary>
    public void CSPetHouseBathe(
        PetHouse.Types.BatheOp bathOp, IEnumerable<int>? part = null, Action<SCPetHouseBathe>? succ = null,
        Action<string, string>? error = null) =>
        Ask("room.pet_house.bathe", new CSPetHouseBathe { Operation = bathOp, Part = { part ?? [] } }, succ, error);

    public void CSPetHouseWalkies(Action<SCPetHouseWalkies>? succ = null, Action<string, string>? error = null) =>
        Ask("room.pet_house.walkies", new CSPetHouseWalkies(), succ, error);

    /// <summary>
    /// Stores the phrase for a command. The reply type is written out because the lambda ignores
    /// its argument, which leaves the compiler nothing to infer it from. The lambda exists even
    /// without succ, so the null check is inside it.
    /// </summary>
    public void SaveTrainingCmd(PetHouse.Types.CommandType type, string cmd, Action? succ = null, Action<string, string>? error = null) =>
        Ask<SCPetHouseTraining>(
            "room.pet_house.training", new CSPetHouseTraining { Command = type, Content = cmd }, _ => succ?.Invoke(), error);

    /// <summary>
    /// Sends only the command, not the phrase that SaveTrainingCmd stores for it.
    /// </summary>
    public void TrainingCmd(PetHouse.Types.CommandType type, Action? succ = null, Action<string, string>? error = null) =>
        Ask<SCPetHouseCommand>("room.pet_house.command", new CSPetHouseCommand { Command = type }, _ => succ?.Invoke(), error);

    /// <summary>
    /// The route in the attribute ties this method to the push. A push that arrives while the
    /// player is in another scene is dropped, as there is no home controller to receive it.
    /// </summary>
    [Push("room.pet_house.action_push")]
    private void OnPetHomeActionPush(SCPetHouseActionPush push) =>
        SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.OnPetHomeActionPush(push);
}
