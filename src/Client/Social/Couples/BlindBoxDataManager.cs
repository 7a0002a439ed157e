namespace Client;

/// <summary>The lucky bags that two fill together.</summary>
public sealed partial class BlindBoxDataManager : Singleton<BlindBoxDataManager>, IOnClear
{
    public void Init() { }

    public void Update() { }

    public void ShowBlindBox(DefProto.Event happening) { }

    public void SetBlindboxState(DefProto.SCBlindboxState push) { }

    public void OnClear() { }
}
