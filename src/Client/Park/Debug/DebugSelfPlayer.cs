/*
 * Builds a second figure from the real player's uid, avatar, name and playerData position. After
 * that, the overrides take the figure's place and direction straight from its own playerData: move
 * sets the position and rotate sets the yaw.
 */
using DefProto;

namespace Client;

/// <summary>A copy of the player's character that shows developers where the server sees the player.</summary>
public sealed class DebugSelfPlayer : Player
{
    public static DebugSelfPlayer Create(SelfPlayer self)
    {
        var thing = new SceneObject("debugSelf");
        var controller = thing.Add<CapsuleCharacter>();
        controller.Enabled = false;
        var figure = thing.Add<DebugSelfPlayer>();
        figure._controller = controller;
        thing.SetParent(GameManager.Instance.CharacterParent);
        var place = self.playerData.position;
        figure.InitData(true, new DefProto.Player
        {
            Uid = self.playerData.uid,
            Avatar = self.avatarID,
            NickName = self.playerData.nick_name,
            Transform = new PlayerTransform { Position = place },
        });
        return figure;
    }

    public override bool forceGrounded => true;

    public override void ForceSetPosition(Vector3 pos) => setPosition(pos);

    public override void ForceSetRotation(float rotation) => Transform.Rotation = Angle.YawToRotation(rotation);

    protected override void rotate() => ForceSetRotation(playerData.rotation);

    protected override void move()
    {
        // The position is set outright, so the speed below only drives the walk animation and adds
        // no distance.
        setPosition(playerData.position);
        SetWalkAnimationSpeed(playerData.speed);
    }
}
