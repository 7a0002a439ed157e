using DefProto;
using DataType = DefProto.MachineData.Types.Type;

namespace Client;

/// <summary>An object with an animation. When one player starts it, everyone sees it.</summary>
public class ChunkProp_NetAnim : NetChunkObject
{
    public Animator animator;

    protected void SetAnimationStatus(string stateName, float speed, float fixedTime)
    {
        animator.Play(stateName, startProgress: fixedTime);
        animator.Speed = speed;
    }

    protected virtual void SyncAnimToNet(string stateName, float speed, float fixedTime) =>
        SendToAllPlayers(DataType.EpropAnimSync, new PropAnim
    {
        Uid = DataManager.Instance.uid,
        MachineId = ExId,
        StateName = stateName,
        Speed = speed,
        FixedTime = fixedTime,
    });

    protected virtual void SyncAnimFromNet(string stateName, float speed, float fixedTime) =>
        SetAnimationStatus(stateName, speed, fixedTime);

    protected override bool NetPropAnimSync(PropAnim propAnim)
    {
        if (propAnim.MachineId != ExId) return false;
        // The player who started the animation has already seen it.
        if (propAnim.Uid != DataManager.Instance.uid) SyncAnimFromNet(propAnim.StateName, propAnim.Speed, propAnim.FixedTime);
        return true;
    }
}
