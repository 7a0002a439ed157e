using DefProto;

namespace Client;

/// <summary>Announces the next stage of a level, with the items to find.</summary>
public sealed class UISeekMiddleState : Component
{
    private const int ShowDelay = 500;
    private const int ShownTime = 1500;

    public Text[] m_FindSomethingTxtArray = [];

    public void SetData(SCFindSomethingInfoPush info)
    {
        UISeekFirstPhase.Show(m_FindSomethingTxtArray, info);
        this.RunAfter(ShowDelay, () => Object.IsActive = true);
        this.RunAfter(ShowDelay + ShownTime, () => Object.IsActive = false);
    }
}
