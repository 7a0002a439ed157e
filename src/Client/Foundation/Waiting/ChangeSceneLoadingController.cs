namespace Client;

/// <summary>Covers the screen while one scene goes and another comes.</summary>
public sealed class ChangeSceneLoadingController : UITopWindow
{
    public SceneObject m_LoadingRectTrans;
    public float m_RotateSpeed = -500;

    protected override void OnFrame() => m_LoadingRectTrans.Spin(m_RotateSpeed);
}
