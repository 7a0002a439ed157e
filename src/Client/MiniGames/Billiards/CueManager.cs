namespace Client;

/// <summary>The cues that players own.</summary>
public sealed partial class CueManager : Singleton<CueManager>, IOnClear
{
    public override bool HandleBySelf => true;

    public void UpdateAllCues(DefProto.SCLogin login) { }

    public void UpdateOwnCues(IEnumerable<DefProto.PlayerProps> props) { }

    public void RecvCues(DefProto.SCUserGoodsSendPush push) { }

    public void OnClear() { }
}
