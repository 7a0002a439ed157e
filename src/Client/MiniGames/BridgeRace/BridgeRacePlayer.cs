/*
 * Holds the state and the life cycle that the local player's racer and the other racers share.
 * createPlayerCharacter builds the scene object, InitData then places the racer with the server's
 * first data, and UpdateGameData applies the team, the bricks and the buffs whenever the server
 * sends them. In each frame, only the client that controls the racer checks buffs, bricks and
 * bridges. playerData is shared with the movement code, which compares it with the racer's current
 * place to decide whether to send an update.
 */
using DefProto;

namespace Client;

/// <summary>A racer in the bridge race. Each client controls its own racer, and one client also controls the residents.</summary>
public abstract partial class BridgeRacePlayer : AdvanceComponent
{
    protected const float syncInterval = 0.1f;

    /// <summary>
    /// UpdateData writes the server's values here, and SyncPosition writes the values that it last
    /// sent, so that an unchanged racer causes no request.
    /// </summary>
    public PlayerData playerData { get; } = new();

    public bool isSelf { get; protected set; }

    public bool isControlBySelf { get; private set; }

    /// <summary>1 for a resident, or 0 for a player.</summary>
    [NotASetting]
    public int isAI { get; private set; }

    [NotASetting]
    public UIBridgeRacePlayerTip? playerTip { get; private set; }

    protected SubGameBridgeRace? subGame { get; private set; }

    private int teamID;

    public static BridgeRacePlayer createPlayerCharacter(bool isSelf)
    {
        var character = new SceneObject("racer")
        {
            Tag = Global.TAG_PLAYER, Layer = Layer.GetOrCreate(isSelf ? "Player" : SubGameBridgeRace.OthersLayer)
        };
        // The centre is at 0.8 + 0.08 = 0.88, so the bottom of the 1.6 high capsule is at 0.88 -
        // 0.8 = 0.08 above the object's origin.
        var controller = character.Add<CapsuleCharacter>();
        (controller.Slope, controller.Step, controller.Skin) = (45, 0.15f, 0.08f);
        // Raise the capsule by its collision margin, so that the feet touch the ground.
        (controller.Center, controller.Radius, controller.Height) = (new Vector3(0, 0.8f + controller.Skin, 0), 0.3f, 1.6f);
        character.Add<StepSmoothing>();
        return isSelf ? character.Add<BridgeRaceSelfPlayer>() : character.Add<BridgeRaceOtherPlayer>();
    }

    public virtual void InitData(DefProto.Player dat)
    {
        if (dat.Transform is { } place)
        {
            // Without a position, the racer keeps the one already in playerData, but still takes
            // the rotation and the speeds.
            if (place.Position is not null) playerData.position = place.Position;
            (playerData.rotation, playerData.speed, playerData.speedV) = (place.Rotation, place.Speed, place.SpeedV);
        }
        playerData.nick_name = dat.NickName;
        playerData.uid = dat.Uid;
        playerData.titile = dat.Title;
        playerData.isMale = dat.IsMale;
        SetAvatar(DefaultAvatar);
        (_targetRotation, _speed, _verticalVelocity) = (playerData.rotation, playerData.speed, playerData.speedV);
        Transform.LocalPosition = playerData.position;
        Transform.LocalRotation = Angle.YawToRotation(playerData.rotation);
        Object.Name = dat.Uid == DataManager.Instance.uid ? "selfPlayer" : dat.NickName;
        playerTip = subGame?.mainUI?.AddPlayerTip(this);
    }

    /// <summary>Applies the server's data about the racer, such as their team and their number of bricks.</summary>
    public virtual void UpdateGameData(BridgeRace.Types.Player dat)
    {
        SetTeamID(dat.TeamId);
        if (dat.IsAi != isAI)
        {
            isAI = dat.IsAi;
            UpdateControlFlag();
        }
        newBrickCount = dat.Bricks;
        // Leave the shown count alone while bricks are being collected, or on the podium, where it
        // was set to 0. newBrickCount keeps the server's number in either case.
        if (brickCollectingCount == 0 && !freeze) SetBrickCount(dat.Bricks);
        buffs = dat.Buffs;
    }

    /// <summary>
    /// The result is stored, so this must run again when isAI or the host changes. Of all clients,
    /// only the host's controls the residents.
    /// </summary>
    public virtual void UpdateControlFlag() =>
        isControlBySelf = isSelf || (isAI == 1 && subGame?.hostPlayerUID == DataManager.Instance.uid);

    public virtual bool ControlBySelf() => isControlBySelf;

    public int GetTeamID() => teamID;

    /// <summary>Assigns the racer to a team, and shows them in the team's colour.</summary>
    public void SetTeamID(int team)
    {
        // Repeated updates with the same team don't set the avatar again, unless there is none
        // yet.
        if (avatarObject is not null && team == teamID) return;
        teamID = team;
        SetAvatar(team);
    }

    protected override void OnCreate()
    {
        subGame = SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();
        controller = Object.GetBelow<CapsuleCharacter>();
    }

    protected override void OnFrame()
    {
        if (!ControlBySelf()) return;
        UpdateBufInfos();
        BrickCheck();
        BridgeCheck();
    }

    protected override void OnDestroy()
    {
        // The screen may be gone before the racer is, and then there is no tip to remove.
        if (playerTip is { } tip && subGame?.mainUI is { IsAlive: true } screen) screen.RemovePlayerTip(tip);
    }
}
