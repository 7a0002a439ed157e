namespace Engine;

/// <summary>A component that places the children of its rectangle.</summary>
public interface ILayout : IMeasured
{
    void Arrange(UIRect own);
}
