using DefProto;
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>Keeps track of the racers, and of all objects on the course of the bridge race.</summary>
public sealed partial class SubGameBridgeRace
{
    private readonly List<BridgeRaceDoor> doorList = [];
    private readonly List<BridgeRaceMachine> machineList = [];
    private readonly Dictionary<long, BridgeRacePlayer> netPlayerMap = [];
    private readonly Dictionary<long, Record> playerGameDataMap = [];
    private SceneObject? EndPointEffectContainer;
    private BridgeRaceSelfPlayer? selfPlayer;
    private PositionFollower? cameraFollower;
    private BridgeRaceRewardStage? rewardStage;
    private List<BridgeRaceBridge> allBridges = [];
    private List<BridgeRacePlatform> allPlatforms = [];

    /// <summary>The bricks on the ground, in the order in which they appeared.</summary>
    public List<BridgeRaceBrick> GroundBrickList { get; } = [];

    public SceneObject? CharacterParent { get; private set; }

    public SceneObject? GroundParent { get; private set; }

    public IReadOnlyCollection<BridgeRacePlayer> Players => netPlayerMap.Values;

    public BridgeRacePlayer? GetPlayer(long uid) => netPlayerMap.GetValueOrDefault(uid);

    public BridgeRaceBrick? GetBrickByID(long brickId) => GroundBrickList.Find(brick => brick.brickId == brickId);

    public BridgeRaceDoor? GetDoor(long doorId) => doorList.Find(door => door.ID == doorId);

    public BridgeRaceMachine? GetMachine(long machineId) => machineList.Find(machine => machine.ID == machineId);

    public BridgeRaceBridge? GetBridgeByID(long bridgeId) => allBridges.Find(bridge => bridge.bridgeId == bridgeId);

    public void RemoveGroundBrick(BridgeRaceBrick brick) => GroundBrickList.Remove(brick);

    public void RemoveDoor(long doorId)
    {
        if (GetDoor(doorId) is { } door) doorList.Remove(door);
    }

    public void RemoveMachine(long machineId)
    {
        if (GetMachine(machineId) is { } machine) machineList.Remove(machine);
    }

    public void CameraFollow(Engine.Transform target) => cameraFollower?.reference = target;

    /// <summary>Lets a spectator's camera follow another racer.</summary>
    public void ChangeFollowUid() => LetCameraFollowFirstRacer(curFollowUID);

    private void InitWorldItems(IList<DefProto.Player> players)
    {
        var world = World.Current;
        CharacterParent = world.Find("world/character");
        GroundParent = world.Find("world/ground");
        EndPointEffectContainer = world.Find("world/ground/Scene1/ConfettiSprayPoint");
        allBridges = GroundParent?.GetAllBelow<BridgeRaceBridge>(inactiveToo: true) ?? [];
        allPlatforms = GroundParent?.GetAllBelow<BridgeRacePlatform>(inactiveToo: true) ?? [];
        cameraFollower = world.Find("world/cameras")?.Get<PositionFollower>();
        rewardStage = GroundParent?.GetBelow<BridgeRaceRewardStage>(inactiveToo: true);
        if (isSpectator || players.FirstOrDefault(player => player.Uid == OwnUid) is not { } self) return;
        selfPlayer = (BridgeRaceSelfPlayer)AddRacer(self, isSelf: true);
        CameraFollow(selfPlayer.Transform);
    }

    private BridgeRacePlayer AddRacer(DefProto.Player player, bool isSelf)
    {
        var character = BridgeRacePlayer.createPlayerCharacter(isSelf);
        character.Object.SetParent(CharacterParent);
        character.InitData(player);
        netPlayerMap.Add(player.Uid, character);
        // The server may have sent the racer's data before the racer entered the scene.
        if (playerGameDataMap.TryGetValue(player.Uid, out var record)) character.UpdateGameData(record);
        return character;
    }

    private void AddBrick(BridgeRace.Types.Brick data)
    {
        if (BridgeRaceBrick.CreateBrick(0) is not { } brick) return;
        brick.Object.SetParent(GroundParent);
        brick.SetData(BridgeRaceBrick.BrickState.GROUND, data.Id, data.LevelId, data.Position);
        GroundBrickList.Add(brick);
    }

    private void AddDoor(BridgeRace.Types.Props data)
    {
        if (BridgeRaceDoor.CreateDoor() is not { } door) return;
        door.Object.SetParent(GroundParent);
        door.SetData(data);
        doorList.Add(door);
    }

    private void AddMachine(BridgeRace.Types.Machine data)
    {
        if (data.Deadline >= 0 && data.Deadline < TimeUtil.GetServerTimeStampToMilliseconds()) return;
        if (BridgeRaceMachine.CreateMachine((int)data.Type, data.MarshType) is not { } machine) return;
        machine.Object.SetParent(GroundParent);
        machine.InitData(data);
        machineList.Add(machine);
    }

    /// <summary>Stores the server's data about a racer, but keeps the name and the picture that were sent first.</summary>
    private void UpdatePlayerGameData(Record record)
    {
        if (playerGameDataMap.TryGetValue(record.Id, out var known))
            (record.Nickname, record.AvatarUrl) = (known.Nickname, known.AvatarUrl);
        playerGameDataMap[record.Id] = record;
        GetPlayer(record.Id)?.UpdateGameData(record);
    }

    private void OnSCPlayerJoin(DefProto.Player player)
    {
        if (player.Uid == OwnUid || netPlayerMap.ContainsKey(player.Uid) || IsPlayerSpectator(player.Uid)) return;
        AddRacer(player, isSelf: false);
        // Choose the camera's target again, because it may be a resident who arrived before the players.
        LetCameraFollowFirstRacer(0);
    }

    /// <summary>Returns whether a player is a spectator, or false if the server hasn't sent the list of racers yet.</summary>
    private bool IsPlayerSpectator(long uid) => playerGameDataMap.Count > 0 && !playerGameDataMap.ContainsKey(uid);

    private void OnPlayerExitScene(long uid)
    {
        if (!netPlayerMap.Remove(uid, out var character)) return;
        Util.DestroySceneObject(character);
        if (!isSpectator || curFollowUID != uid) return;
        curFollowUID = 0;
        LetCameraFollowFirstRacer(0);
    }

    /// <summary>Lets a spectator's camera follow the first racer in the order of the lobby.</summary>
    /// <param name="excludedUid">A racer to skip, or 0.</param>
    private void LetCameraFollowFirstRacer(long excludedUid)
    {
        if (!isSpectator || FormTeamDataManager.Instance.GetHouseGameData() is not { } lobby) return;
        foreach (var uid in lobby.Players.Select(player => player.User?.Uid ?? 0))
        {
            if (uid == excludedUid || GetPlayer(uid) is not { } character) continue;
            curFollowUID = uid;
            CameraFollow(character.Transform);
            return;
        }
    }
}
